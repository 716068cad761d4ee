/*
 * Renders reference tabs in a browser against a gateway that the tests play themselves.
 * `showIssue` opens the window and hands back the mutable `gateway` object, so a test changes
 * `data` or `comments` and then makes the page read again to see the next answer. The recorded
 * `requests` tell which reads were forced. The pull request test sets up its own window instead,
 * since its gateway must not answer.
 */
import { idOf, testThread } from '@vorn/client-core/threads/test-threads';
import { HttpError } from '@vorn/gateway-api/http-error';
import type { ComponentProps } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { sampleComments, sampleIssue } from '../connectors/linear/sample-issues';
import { loadMarkdown } from '../markdown/markdown-view';
import { useStore } from '../store/app-store';
import { openTestWindow } from '../store/test-window';
import { TabContent } from './tab-views';
import '../styles/app.css';

const THREAD = idOf(1);
const TOKEN = `linear:${sampleIssue.id}`;

/** Shows an issue in the panel beside thread 1. The gateway answers with `data`, or fails if that is null. */
async function showIssue(data: object | null) {
  await loadMarkdown();
  const gateway = { data, comments: sampleComments.comments };
  const requests: unknown[] = [];
  const { domain } = openTestWindow({
    store: useStore,
    threads: [testThread(1, 0)],
    async answer({ body }) {
      const { include, force } = body as { include?: string[]; force?: boolean };
      // Only requests that ask for facets are kept, so a plain look-up of the token does not count
      // among the reads of details.
      if (include) requests.push({ include, force });
      // While `data` is null, reads fail with status 403; a test sets it again to let them
      // succeed.
      if (!gateway.data) throw new HttpError(403, null, null);
      const facets = include && {
        comments: { data: { comments: gateway.comments }, fetched_at: sampleIssue.updatedAt },
      };
      return { items: [{ token: TOKEN, kind: 'linear', id: sampleIssue.id, data: gateway.data, facets }] };
    },
  });
  const content = { kind: 'reference' as const, refKind: 'linear', refKey: sampleIssue.id };
  await showTab(content);
  return { gateway, requests, domain };
}

/**
 * The box has a fixed size, so that a long page overflows and scrolls inside it.
 */
const showTab = (content: ComponentProps<typeof TabContent>['tab']['content']) =>
  render(
    <div className="flex h-[500px] w-[400px] flex-col">
      <TabContent threadId={THREAD} tab={{ id: 'tab', label: '', content }} isActive />
    </div>,
  );

const heading = (name: string) => page.getByRole('heading', { name });

test('an issue stays on its page while it can not be read anew', async () => {
  const { gateway, requests } = await showIssue(sampleIssue);
  await expect.element(heading(sampleIssue.title)).toBeVisible();
  await expect.element(page.getByText('Ada Berg commented 5h ago')).toBeVisible();
  gateway.data = null;
  await page.getByRole('button', { name: 'Refresh' }).click();
  await expect.element(page.getByText("Couldn't refresh — showing what we last saw.")).toBeVisible();
  await expect.element(heading(sampleIssue.title)).toBeVisible();
  gateway.data = { ...sampleIssue, title: 'All guests sit' };
  // This event names another token, so it must cause no read. The next one matches: with the
  // opening read and the click, that makes three requests, of which only the first is not forced.
  dispatchEvent(new CustomEvent('vorn:reference-refresh', { detail: { token: 'linear:SKY-1' } }));
  dispatchEvent(new CustomEvent('vorn:reference-refresh', { detail: { token: TOKEN } }));
  await expect.element(heading('All guests sit')).toBeVisible();
  expect(page.getByText("Couldn't refresh").query()).toBeNull();
  expect(requests).toEqual([false, true, true].map((force) => ({ include: ['comments'], force })));
});

test('until the gateway answers, a pull request shows what its link tells', async () => {
  const { setDomain } = openTestWindow({
    store: useStore,
    threads: [testThread(1, 0)],
    // A promise that never settles keeps the read pending for the whole test.
    answer: () => new Promise(() => {}),
  });
  const [refKind, refKey] = ['github_pr', 'skerry/site#7'];
  // The data has no number, so the `#7` in the expected heading must come from the key.
  const ref = {
    kind: refKind,
    key: refKey,
    data: { title: 'Sell seats', state: 'open', merged: false },
    sightingCount: 1,
  };
  setDomain({
    workspaceLinks: new Map([[THREAD, [{ kind: refKind, key: refKey, ref, role: 'mentioned', linkedAt: '' }]]]),
  });
  await showTab({ kind: 'reference', refKind, refKey });
  await expect.element(heading('Sell seats #7')).toBeVisible();
});

test('what can not be read, or is no issue, says so', async () => {
  const { gateway } = await showIssue(null);
  await expect.element(page.getByText("Couldn't load this reference.")).toBeVisible();
  // This time the read succeeds, but the data does not pass as an issue, so the page has no body
  // and shows the same message as after a failure.
  gateway.data = { title: 'Without a name' };
  await page.getByRole('button', { name: 'Refresh' }).click();
  await expect.element(page.getByText("Couldn't load this reference.")).toBeVisible();
  gateway.data = sampleIssue;
  await page.getByRole('button', { name: 'Refresh' }).click();
  await expect.element(heading(sampleIssue.title)).toBeVisible();
});

test('a comment stays where it is read while new ones push out the oldest', async () => {
  const { gateway } = await showIssue(sampleIssue);
  // The bodies differ in length: hour 8 adds no repeats to its first sentence, hour 11 adds 30.
  const written = Array.from({ length: 18 }, (_, hour) => ({
    author: { name: 'Ada Berg' },
    body: `Gull ${hour} came. ${'It sat down. '.repeat(10 * (hour % 4))}`,
    createdAt: new Date(Date.UTC(2026, 4, 1, hour)).toISOString(),
  }));
  const gull = (hour: number) => page.getByText(`Gull ${hour} came.`);
  const refresh = page.getByRole('button', { name: 'Refresh' });
  gateway.comments = written.slice(0, 15);
  await refresh.click();
  await expect.element(gull(0)).toBeVisible();
  const scroller = gull(0).element().closest('.scroll-mask-y');
  await expect
    .poll(() => {
      // Scrolls on in steps until comment 8 is visible. While it is not in the document, `query()`
      // gives null and the polling continues.
      scroller?.scrollBy(0, 100);
      return gull(8).query()?.checkVisibility();
    })
    .toBe(true);
  gull(8).element().scrollIntoView();
  const top = () => Math.round(gull(8).element().getBoundingClientRect().top);
  const before = top();
  gateway.comments = written;
  await refresh.click();
  // Comment 0 must be gone first: until the new comments are drawn the position can't have
  // changed, and the next check would prove nothing.
  await expect.poll(() => gull(0).query()).toBeNull();
  await expect.poll(top).toBe(before);
});
