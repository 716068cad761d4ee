/*
 * Draws the cards and the page in a browser and checks which addresses a click opens and which
 * texts and pictures appear. A spy stands in for the bridge's `openExternal` throughout, and
 * `opened` empties its record at each reading. Answers go through the same parsing as in the
 * cards, so the tests cover the way from raw answer to visible text.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { loadMarkdown } from '../../markdown/markdown-view';
import { connectorCall } from '../sample-calls';
import { asPRDetail } from './github-answers';
import { GitHubGetPRCard } from './github-get-pr-card';
import { GitHubListPRsCard } from './github-list-prs-card';
import { PRPage } from './pr-page';
import '../../styles/app.css';

/**
 * Resolving at once keeps a click in a test from opening a real page.
 */
const openExternal = vi.spyOn(desktopBridge, 'openExternal').mockResolvedValue(undefined);
/** Returns the pages that were opened since the last call. */
const opened = () => openExternal.mock.calls.splice(0).map(([url]) => url);

const page = 'https://example.com/pull/7';
/**
 * Both closed and merged: the row has to say "was merged", so the merge outweighs the closed
 * state.
 */
const pr = { number: 7, title: 'Read the tides in metres', html_url: page, state: 'closed', merged: true };
/**
 * The picture is contained in its address, so loading it needs no network.
 */
const PICTURE = 'data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA=';

test('a row of a list and the title of a card open the pull request', async () => {
  const list = connectorCall({ tool: 'mcp_github_list_pull_requests', structured: { items: [pr] } });
  const { getByText, rerender } = await render(<GitHubListPRsCard tcs={[list]} collapsed={false} />);
  await getByText('#7 was merged').click();
  expect(opened()).toEqual([page]);
  const detail = connectorCall({ tool: 'mcp_github_pull_request_read', structured: pr });
  await rerender(<GitHubGetPRCard tc={detail} collapsed={false} />);
  await getByText(pr.title).click();
  expect(opened()).toEqual([page]);
});

// The empty list matters here: one call that succeeded is enough for `prListError` to give null,
// so the card reports that nothing matched instead of the other call's error.
test.each([
  [[pr], '#7 was merged'],
  [[], 'No matching pull requests.'],
])('a list shows what one call found, here %j, and not why another one failed', async (items, shown) => {
  const tool = 'mcp_github_list_pull_requests';
  const calls = [
    connectorCall({ tool, structured: { items } }),
    connectorCall({ tool, result: 'MCP tool reported error: no such repository' }),
  ];
  const { container } = await render(<GitHubListPRsCard tcs={calls} collapsed={false} />);
  expect(container.textContent).toContain(shown);
  expect(container.textContent).not.toContain('no such repository');
});

test('the page tells what people said and did, and shows the pictures that there are', async () => {
  await loadMarkdown();
  const whole = asPRDetail({
    ...pr,
    commits: 2,
    merged_by: 'ada',
    recentComments: [
      { author: 'ida', avatarUrl: PICTURE, body: '<b>Feet</b> &gt; metres', url: `${page}#1` },
      { author: 'olu', avatarUrl: 'data:image/png,broken', body: 'No.' },
    ],
    reviewThreads: [{ path: 'src/tides/read.ts', line: 12, isResolved: true, comments: [{ body: 'Why 0.3?' }] }],
    reviews: [{ author: null, state: 'APPROVED' }],
  });
  const { container, getByRole } = await render(whole && <PRPage pr={whole} />);
  // `textContent` joins neighbouring elements without a space. The "O" before "olu" is the letter
  // shown in place of the broken picture, so the poll waits until that picture has failed.
  await expect
    .poll(() => container.textContent)
    .toContain('ida commented Feet > metresOolu commented No.read.ts:12Resolved');
  // The sample names no branches, and the page puts a question mark for each.
  expect(container.textContent).toContain('merged 2 commits into ? from ?');
  expect(container.textContent).toContain('A reviewer approved these changesada merged the pull request');
  // Looks the element up again on each poll, so it notices when the `img` is taken away.
  const pictureOf = (name: string) => getByRole('img', { name }).element().querySelector('img');
  // Full opacity is the sign that the picture is visible; being in the document would not show
  // that.
  await expect.poll(() => getComputedStyle(pictureOf('ida') as Element).opacity).toBe('1');
  await expect.poll(() => pictureOf('olu')).toBeNull();
});
