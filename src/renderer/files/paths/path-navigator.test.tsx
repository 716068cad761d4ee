/*
 * Drives `PathNavigator` in a browser against a made-up device that answers from a list of paths.
 * `showPath` sets up that device and renders the navigator, so it comes first in each test; the
 * helpers after it look for the field and the menu in the document. The tests click and type as a
 * user would, then compare the text of the bar, the rows of the menu and the places that were
 * opened. What has to wait for the device is polled, while a plain `expect` checks what must hold
 * right after a key.
 */
import { basename } from '@vorn/gateway-api/paths';
import { installDeviceOpsPlatform } from '@vorn/toolbox-protocol/device-ops-platform';
import { type ComponentProps, useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useStore } from '../../store/app-store';
import { fileStore } from '../../store/files/file-store';
import { openTestWindow } from '../../store/test-window';
import { PathNavigator } from './path-navigator';
import '../../styles/app.css';

const parentOf = (path: string) => path.slice(0, path.lastIndexOf('/')) || '/';
const FILES = [
  '/code/docs/',
  '/code/docs/guide/',
  '/code/docs/guide/main.md',
  '/code/src/',
  '/code/src/lib/',
  '/code/src/lib/domain.ts',
  '/code/src/main.ts',
  '/code/src/test.ts',
  '/code/attest.ts',
  '/code/test.ts',
  '~/x/',
  '~/notes.txt',
];

type Props = ComponentProps<typeof PathNavigator>;

/** A navigator that shows the path to which it last led. */
function Shown({ opened, ...props }: Partial<Props> & { opened: string[] }) {
  // Spread last below, so the place reached replaces the path and kind that a test has passed.
  const [reached, setReached] = useState<Partial<Props>>({});
  return (
    <PathNavigator
      path="/code"
      kind="directory"
      deviceId="server"
      onNavigate={({ path, kind }) => {
        opened.push(`${kind} ${path}`);
        setReached({ path, kind });
      }}
      {...props}
      {...reached}
    />
  );
}

/** Shows a path of a device that has these files. Paths of folders end in a slash. */
async function showPath(
  props: Partial<Props> = {},
  { files = FILES, searchMs = 0 }: { files?: string[]; searchMs?: number } = {},
) {
  // Keeps the order of `files`, and the paths without their closing slash, as requests name them.
  const disk = new Map(files.map((path) => [path.replace(/\/$/, ''), path.endsWith('/') ? 'directory' : 'file']));
  const entry = ([path, file_type]: [string, string]) => ({ path, is_symlink: false, file_type });
  // An object, so that a test can switch it after `showPath` has returned. It is read when a
  // request begins: a search under way still answers.
  const isOffline = { now: false };
  const json = async (_: string, url: string, { input }: { input: { path: string; pattern: string } }) => {
    if (isOffline.now) throw new Error('offline');
    const { path } = input;
    switch (url.split('/').at(-1)) {
      case 'fs.list': {
        const inside = [...disk].filter(([one]) => parentOf(one) === path);
        return { variant: 'entries', entries: inside.map(entry), next_cursor: null };
      }
      case 'fs.search': {
        await new Promise((resolve) => setTimeout(resolve, searchMs));
        // Gets the plain text back from a glob that ignores case: "*[mM][aA]*" becomes "ma".
        const wanted = input.pattern.replace(/\[(.).\]|\*/g, '$1');
        const found = [...disk].filter(([one]) => one.startsWith(`${path}/`) && basename(one).includes(wanted));
        const entries = found.map(([one, file_type]) => ({ path: one, file_type }));
        return { variant: 'entries', entries, truncated: false };
      }
      case 'fs.stat': {
        const file_type = disk.get(path);
        const facts = {
          path,
          file_type,
          is_symlink: false,
          size_bytes: 1,
          mtime_ns: null,
          read_token: null,
          sniff: null,
        };
        // Also the answer for /code itself, which `FILES` does not list.
        return file_type ? { variant: 'stat', ...facts } : { variant: 'not_found' };
      }
    }
    throw new Error(url);
  };
  vi.stubGlobal('desktopBridge', { platform: 'linux' });
  const window = openTestWindow({ store: useStore, answer: () => [] });
  installDeviceOpsPlatform({ json, rest: {} } as never);
  const opened: string[] = [];
  // Fixed, because one test clicks at (300, 500) and has to hit a spot beside the menu.
  await page.viewport(600, 600);
  const { unmount } = await render(
    <div className="flex p-2">
      <Shown opened={opened} {...props} />
    </div>,
  );
  // Unmounts first, so that no navigator is left to react when the store is emptied. Without the
  // clearing, listings could reach the next test, whose disk may differ.
  onTestFinished(async () => {
    await unmount();
    fileStore().clear();
  });
  return { disk, opened, isOffline, toast: () => window.app().toasts.at(-1) };
}

const field = page.getByRole('textbox', { name: 'Go to path' });
const value = () => (field.element() as HTMLInputElement).value;
/**
 * Counts notes such as "Searching…" as rows too. The parts of a row are joined without a gap,
 * hence texts like "Couldn't search deeperRetry".
 */
const rows = () => [...document.querySelectorAll('[role=listbox] > div > *')].map((row) => row.textContent);
const highlighted = () => document.querySelector('[role=option][aria-selected=true]')?.textContent;
const keys = (text: string) => userEvent.keyboard(text);
const paste = (text: string) => {
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', text);
  // The browser inserts nothing for an event made by a script, so only text that the field's own
  // paste handler puts in can show up.
  field.element().dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
};
/**
 * Leaves out white space, so that gaps between the parts of the path don't matter.
 */
const bar = () => field.element().parentElement?.textContent.replace(/\s+/g, '');

test.each([0, 500])(
  'typing, Tab and Enter lead to a match, though the device takes %i ms to search',
  async (searchMs) => {
    const { opened } = await showPath({}, { searchMs });
    await field.click();
    await expect.poll(rows).toEqual(['docs', 'src', 'attest.ts', 'test.ts']);
    // "ma" is in lib/domain.ts as well, but main.ts has to win. No wait comes before Enter, so
    // with 500 ms the search is still running then.
    await keys('sr{Tab}ma{Enter}');
    await expect.poll(() => opened).toEqual(['file /code/src/main.ts']);
    await expect.poll(rows).toEqual([]);
    expect(document.activeElement).toBe(document.body);
  },
);

test('Enter waits for a match that only the search finds, and opens what is named exactly', async () => {
  const { opened } = await showPath();
  await field.click();
  // The file lies two folders below /code, so the listing of /code can't hold it.
  await keys('domain{Enter}');
  await expect.poll(() => opened).toEqual(['file /code/src/lib/domain.ts']);
});

test('Backspace climbs, and Enter opens where it has led', async () => {
  const { opened } = await showPath({ path: '/code/src' });
  await field.click();
  expect(bar()).toBe('/code/src/');
  await keys('{Backspace}');
  expect(bar()).toBe('/code/');
  await expect.poll(rows).toContain('docs');
  await keys('{Backspace}');
  expect(bar()).toBe('/');
  // The first press clears the root, and the second finds nothing left to remove.
  await keys('{Backspace}{Backspace}');
  expect(bar()).toBe('');
  await keys('{Escape}');
  expect(bar()).toBe('/code/src/');
  await field.click();
  await keys('{Backspace}{Enter}');
  expect(opened).toEqual(['directory /code']);
});

// Covers a path from home in quotes, an absolute one with a line break after it, and a relative
// one between spaces, which is taken from /code.
test.each([
  [`'~/x'`, 'directory ~/x'],
  ['"/code/docs/guide/main.md"\n', 'file /code/docs/guide/main.md'],
  [' src/main.ts ', 'file /code/src/main.ts'],
])('%s is pasted and opened', async (copied, target) => {
  const { opened } = await showPath();
  await field.click();
  paste(copied);
  await keys('{Enter}');
  await expect.poll(() => opened).toEqual([target]);
});

test('what is typed beside a file takes the place of its name', async () => {
  const { opened } = await showPath({ path: '/code/src/main.ts', kind: 'file' });
  await field.click();
  expect(bar()).toBe('/code/src/main.ts');
  // The name main.ts gives way, while its folder stays: /code/src/ and "lib/" make /code/src/lib/.
  await keys('lib/');
  expect(bar()).toBe('/code/src/lib/');
  await keys('{Enter}');
  await expect.poll(() => opened).toEqual(['directory /code/src/lib']);
});

test('a path that does not exist is told, and stays to be corrected', async () => {
  const { opened, toast } = await showPath();
  await field.click();
  await keys('srx/{Enter}');
  await expect.poll(toast).toMatchObject({ type: 'error', title: 'Path not found', description: '/code/srx' });
  // After "srx/" the field is empty. The first Backspace takes the slash and brings "srx" back
  // with the caret at its end, the second takes the "x", and "c/" makes it "src/".
  await keys('{Backspace}{Backspace}c/{Enter}');
  await expect.poll(() => opened).toEqual(['directory /code/src']);
});

test('what is highlighted stays so, and in its place, while results come in before it', async () => {
  await showPath({}, { searchMs: 1500, files: [...FILES, '/code/bin/', '/code/bin/main.c'] });
  await field.click();
  // A click this near to the corner of the row unfolds the folder rather than opening it, so its
  // entries are known before the search answers.
  await page.getByRole('option', { name: 'src' }).click({ position: { x: 14, y: 14 } });
  await expect.poll(rows).toEqual(['bin', 'docs', 'src', 'lib', 'main.ts', 'test.ts', 'attest.ts', 'test.ts']);
  await keys('mai');
  await expect.poll(rows).toEqual(['src', 'main.ts', 'Searching…']);
  const place = () => document.querySelector('[aria-selected=true]')?.getBoundingClientRect().top;
  // Has to be measured while the search still runs, as bin and main.c come in above the
  // highlighted row later.
  const before = place();
  const found = ['bin', 'main.c', 'src', 'main.ts', 'lib', 'domain.ts', 'docs/guide', 'main.md'];
  await expect.poll(rows).toEqual(found);
  expect(highlighted()).toBe('main.ts');
  expect(place()).toBe(before);
});

test('a navigator of folders leads to no file, and not out of its home', async () => {
  const { opened } = await showPath({ path: '~', directoriesOnly: true, homePath: '/home/u' });
  await field.click();
  await expect.poll(rows).toEqual(['x', 'notes.txt']);
  await keys('../y/{Enter}');
  expect(bar()).toBe('~/../y/');
  await keys('{Escape}');
  await field.click();
  // The file is listed, yet neither the way through ".." nor Enter after the arrows may open
  // anything.
  await keys('{ArrowDown}{ArrowDown}{Enter}');
  expect(opened).toEqual([]);
});

test('a "/" shows what lies beside the name after it, and takes paths that no search reaches', async () => {
  const { opened, isOffline } = await showPath({ path: '/code/src/main.ts', kind: 'file' });
  await page.getByRole('button', { name: 'Browse /code', exact: true }).click();
  await expect.poll(highlighted).toBe('src');
  // Unfolds src, then passes lib to reach main.ts. ArrowLeft goes from there to the folder around
  // it.
  await keys('{ArrowRight}{ArrowDown}{ArrowDown}');
  await expect.poll(highlighted).toBe('main.ts');
  await keys('{ArrowLeft}');
  expect(highlighted()).toBe('src');
  await keys('.git/hooks');
  await expect.poll(rows).toEqual(['Open/code/.git/hooks', 'No matches.']);
  isOffline.now = true;
  // The slash makes hooks a folder to be listed, which fails while offline. The row that opens the
  // typed path stays all the same.
  await keys('/');
  await expect.poll(rows).toEqual(['Open/code/.git/hooks', "Couldn't load this folderRetry"]);
  isOffline.now = false;
  await keys('{Backspace}');
  await keys('{Enter}');
  // The disk knows no .git, so this place comes from the typed text and not from an answer.
  expect(opened).toEqual(['file /code/.git/hooks']);
  await expect.element(page.getByRole('button', { name: 'Browse /code/.git' })).toBeVisible();
});

test('a double click on a folder of a long path leads there, though the path then moves under the pointer', async () => {
  const names = ['first', 'second', 'third', 'fourth', 'fifth'].map((name) => `the ${name} of many folders`);
  const { opened } = await showPath({ path: `/${names.join('/')}` });
  await page.getByRole('button', { name: names[3], exact: true }).dblClick();
  // A single entry: the second click must neither open another place, nor leave a menu open.
  expect(opened).toEqual([`directory /${names.slice(0, 4).join('/')}`]);
  expect(document.querySelector('[aria-expanded=true]')).toBeNull();
});

test('a search that fails leaves what was known, and can be repeated', async () => {
  // Keeps the errors of the failing search out of the test's output.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { isOffline } = await showPath();
  await field.click();
  await expect.poll(rows).toContain('test.ts');
  isOffline.now = true;
  await keys('tes');
  await expect.poll(rows).toEqual(['attest.ts', 'test.ts', "Couldn't search deeperRetry"]);
  isOffline.now = false;
  await page.getByText('Retry').click();
  // What the search finds deeper comes after the two known files, which keep their places.
  await expect.poll(rows).toEqual(['attest.ts', 'test.ts', 'src', 'test.ts']);
  expect(value()).toBe('tes');
});

test('the whole path can be selected, and a click beside the menu takes back what was typed', async () => {
  const { opened } = await showPath({ path: '/code/src' });
  await field.click();
  await keys('{Control>}a{/Control}');
  expect(value()).toBe('/code/src');
  expect(getSelection()?.toString()).toBe('/code/src');
  // The first slash replaces the selected path as a whole, so nothing of /code/src stays before
  // the new one.
  await keys('/code/docs/');
  expect(bar()).toBe('/code/docs/');
  await page.elementLocator(document.body).click({ position: { x: 300, y: 500 } });
  expect(bar()).toBe('/code/src/');
  expect(rows()).toEqual([]);
  expect(opened).toEqual([]);
});

test('Tab completes what is highlighted, also before anything is typed', async () => {
  await showPath({ path: '/code' });
  await field.click();
  await expect.poll(rows).toContain('docs');
  await keys('{Tab}');
  expect(bar()).toBe('/code/docs/');
  await keys('{Escape}');
  await field.click();
  // With the whole path selected, Tab still completes the highlighted entry and keeps the focus in
  // the field, instead of moving on.
  await keys('{Control>}a{/Control}{Tab}');
  expect(bar()).toBe('/code/docs/');
  expect(document.activeElement).toBe(field.element());
});
