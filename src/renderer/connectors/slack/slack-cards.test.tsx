/*
 * Tries the Slack cards in a real browser, with clicks and keys, and looks at which addresses they
 * hand to `desktopBridge.openExternal`. The spies stand in for that call, so nothing really opens.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { MarkdownSourcesContext, nowhere } from '../../store/markdown-context';
import { connectorCall } from '../sample-calls';
import { SlackUserProfileCard } from './slack-profile-card';
import { SlackSearchResultsCard } from './slack-search-card';
import '../../styles/app.css';

test('a message that was found opens in Slack, and a link in it by itself', async () => {
  const openExternal = vi.spyOn(desktopBridge, 'openExternal').mockResolvedValue();
  // The first message has a link within it and an address of its own, so a click on the link must
  // open just one of them. The second has an address that isn't a web page and must open nothing.
  const results = [
    { ts: '1', username: 'Tora', text: 'See <https://pier.example|the pier>', permalink: 'https://slack.example/p1' },
    { ts: '2', username: 'Jonas', text: 'Nowhere', permalink: 'javascript:alert(1)' },
  ];
  await render(
    <SlackSearchResultsCard
      tc={connectorCall({ tool: 'mcp_slack_search_messages', structured: { results } })}
      collapsed={false}
    />,
  );
  await page.getByText('the pier').click();
  // The click left the focus on the link, so Enter opens the same address once more.
  await userEvent.keyboard('{Enter}');
  await page.getByText('Nowhere').click();
  await page.getByText('Tora').click();
  await userEvent.keyboard('{Enter}');
  expect(openExternal.mock.calls.flat()).toEqual([
    'https://pier.example',
    'https://pier.example',
    'https://slack.example/p1',
    'https://slack.example/p1',
  ]);
});

test('a person opens in Slack, whose picture may be broken', async () => {
  const openExternal = vi.spyOn(desktopBridge, 'openExternal').mockResolvedValue();
  const getLinkImage = vi.fn(async () => 'data:image/png;base64,broken');
  // Error events of pictures don't bubble, so the document hears them only while capturing. It has
  // to listen before the card is rendered, or it could miss the event.
  const hasBroken = new Promise((resolve) =>
    document.addEventListener('error', resolve, { capture: true, once: true }),
  );
  const structured = { name: 'Tora Lind', id: 'U/1', team_id: 'T1?', avatar_url: 'https://pictures.example/tora' };
  await render(
    <MarkdownSourcesContext value={{ ...nowhere, getLinkImage }}>
      <SlackUserProfileCard tc={connectorCall({ tool: 'mcp_slack_get_user_profile', structured })} collapsed={false} />
    </MarkdownSourcesContext>,
  );
  // The initials may also show before the picture has loaded. Only after the error do they prove
  // that the card copes with a broken one.
  await hasBroken;
  expect(getLinkImage).toHaveBeenCalledWith('https://pictures.example/tora');
  await expect.element(page.getByText('TL')).toBeVisible();
  await page.getByRole('button', { name: 'Huddle' }).click();
  // "?" and "/" in the ids are encoded, so they can't change the path of the address.
  expect(openExternal).toHaveBeenLastCalledWith('https://app.slack.com/client/T1%3F/U%2F1');
});
