import type { BugReportPayload } from '@vorn/shared/bridge';
import axe from 'axe-core';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { createBridgeStandIn } from '../gallery/bridge-stand-in';
import { Toaster } from '../notices/toaster';
import { useStore } from '../store/app-store';
import { bindAppStore } from '../store/bound-app-store';
import { credential } from '../store/gateway/session-credential';
import { sessionStateDefaults } from '../store/sign-in/session-defaults';
import { ReportIssueModal, runReportIssue } from './report-issue-modal';
import '../styles/app.css';

bindAppStore(useStore);
const save = vi.fn<typeof desktopBridge.saveBugReport>();
const upload = vi.fn<typeof desktopBridge.uploadBugReport>();

const note = page.getByRole('textbox');
const dialog = page.getByRole('dialog');
const button = (name: RegExp | string) => page.getByRole('button', { name });
const opacity = () => getComputedStyle(dialog.element()).opacity;
const open = () => useStore.getState().openBugReportModal();

beforeEach(async () => {
  vi.resetAllMocks();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const before = globalThis.desktopBridge;
  globalThis.desktopBridge = createBridgeStandIn({ saveBugReport: save, uploadBugReport: upload });
  onTestFinished(() => {
    globalThis.desktopBridge = before;
  });
  useStore.setState({ ...sessionStateDefaults(), toasts: [] });
  credential.adopt('token');
  await render(
    <>
      <ReportIssueModal />
      <Toaster />
    </>,
  );
  open();
});

test('what was typed is there again until it was sent or cancelled', async () => {
  await expect.element(note).toHaveFocus();
  await expect.element(button(/Send/)).toBeDisabled();
  expect((await axe.run(dialog.element())).violations).toEqual([]);
  await userEvent.keyboard('It is slow');
  (dialog.element() as HTMLElement).dispatchEvent(new MouseEvent('mousedown', { bubbles: true })); // beside the card
  await expect.element(dialog).not.toBeInTheDocument();

  open();
  await userEvent.keyboard('!');
  upload.mockResolvedValueOnce({ ok: false, status: 503, body: { detail: null }, traceId: null });
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  await expect.element(page.getByText('Failed to send bug report')).toBeVisible();
  await expect.element(page.getByText('Bug report could not be sent')).toBeVisible(); // instead of a bare status code
  await expect.element(dialog).not.toBeInTheDocument();

  open();
  await expect.element(note).toHaveValue('It is slow!');
  upload.mockResolvedValueOnce({ ok: true, identifier: 'BUG-7', url: 'http://x' });
  await button(/Send/).click();
  await expect.element(page.getByText('BUG-7')).toBeVisible();
  expect(upload.mock.lastCall?.[0]).toMatchObject({ authToken: 'token', payload: { note: 'It is slow!' } });
  open();
  await expect.element(note).toHaveValue('');
  await userEvent.keyboard('Never mind{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
  open();
  await expect.element(note).toHaveValue('');
});

test('a report that could not be sent can be saved instead', async () => {
  await note.fill('It is slow');
  upload.mockResolvedValueOnce({ ok: false, error: 'Could not build bundle: no space' });
  await button(/Send/).click();
  await expect.element(page.getByText('Could not build bundle: no space')).toBeVisible();
  save.mockResolvedValueOnce({ saved: true, path: '/tmp/report.zip' });
  await button('Save instead').click();
  await expect.element(page.getByText('/tmp/report.zip')).toBeVisible();
  expect(save.mock.lastCall?.[0]).toMatchObject({ note: 'It is slow', includeScreenshot: true });
  open();
  await expect.element(note).toHaveValue('');
});

test('the dialog is not in the picture, and is back when the user does not save after all', async () => {
  let seen = '';
  save.mockImplementation(async ({ includeScreenshot }: BugReportPayload) => {
    seen = `${includeScreenshot} ${opacity()}`;
    return { saved: false };
  });
  await note.fill('   ');
  await button('Save report').click();
  await expect.poll(() => seen).toBe('true 0');
  await expect.poll(opacity).toBe('1');
  await page.getByText('Include screenshot').click();
  await button('Save report').click();
  await expect.poll(() => seen).toBe('false 1');
  await expect.element(note).toHaveValue('   ');
  expect(useStore.getState().toasts).toEqual([]);
});

test('while nobody is signed in, a report can be saved but not sent', async () => {
  credential.adopt(null);
  await note.fill('I can’t sign in');
  await button(/Send/).click();
  await expect.element(page.getByText('Sign in required to send a bug report')).toBeVisible();
  expect(upload).not.toHaveBeenCalled();
  save.mockRejectedValueOnce(new Error('The page went'));
  await button('Save report').click();
  await expect.element(page.getByText('Failed to save bug report')).toBeVisible();
  expect(save.mock.lastCall?.[0].snapshot).toMatchObject({ threads: [], openThreadFeedIds: [] });
  await expect.element(note).toHaveValue('I can’t sign in');
});

test('a report without the dialog has a picture, and its own name in the log', async () => {
  save.mockResolvedValueOnce({ saved: false, error: 'no space' });
  await runReportIssue();
  expect(save.mock.lastCall?.[0]).toMatchObject({ note: '', includeScreenshot: true });
  expect(console.error).toHaveBeenCalledWith('[runReportIssue] save failed:', 'no space');
  await expect.element(page.getByText('Failed to save bug report')).toBeVisible();
});

test('nobody hears what became of the report of somebody who has left', async () => {
  const answer = Promise.withResolvers<never>();
  upload.mockReturnValueOnce(answer.promise);
  await note.fill('Mine');
  await button(/Send/).click();
  await vi.waitUntil(() => upload.mock.calls.length > 0);
  expect(opacity()).toBe('0');
  await expect.poll(opacity).toBe('1'); // visible again long before sending has ended
  useStore.setState(sessionStateDefaults());
  await expect.element(note).toHaveValue('');
  answer.reject(new Error('Too late'));
  await expect.element(dialog).not.toBeInTheDocument();
  expect(useStore.getState().toasts).toEqual([]);
});
