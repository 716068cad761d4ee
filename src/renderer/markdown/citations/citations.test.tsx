import type { Citable } from '@vorn/client-core/integrations/references-slice';
import { type ReactNode, useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { HoverStateContext, useHoverGroupState } from '../../components/ui/hover-details/hover-group';
import { FileLinkContext, type FileLinkOpeners } from '../../store/file-link';
import { type MarkdownSources, MarkdownSourcesContext, nowhere } from '../../store/markdown-context';
import { MarkdownImage } from '../images/markdown-image';
import { CitationContext } from './citation-context';
import { CitationGroup } from './citation-group';
import { EmbeddedReferenceCards } from './embedded-reference-cards';
import { SourceHoverPreview } from './source-preview-card';
import '../../styles/app.css';

const web = (id: string, data: object = {}): Citable => ({
  kind: 'web',
  id,
  data: { cite_id: id, title: `Page ${id}`, url: `https://${id}.example/`, ...data },
});
const items: Citable[] = [
  ...['a', 'c', 'd'].map((id) => web(id)),
  web('b', { image: 'https://b.example/picture' }),
  web('blank', { title: ' ', highlights: 'none' }),
  web('unsafe', { url: 'file:///etc/passwd' }),
  { kind: 'linear', id: 'MAP-7', data: { id: 'MAP-7', title: 'Huts', url: 'https://issues.example/7', labels: null } },
  { kind: 'github_pr', id: 'acme/api#12', data: { number: 12, title: null, html_url: 'https://pulls.example/12' } },
  { kind: 'slack', id: 'S1', data: {} },
];

const asked = vi.fn((_tokens: readonly string[]) => new Map([['S1', web('S1')]]));
const getLinkImage = vi.fn(async () => null);
const warmReference = vi.fn();
const sources: MarkdownSources = { ...nowhere, useReferences: asked, warmReference, getLinkImage };
const openExternal = vi.spyOn(desktopBridge, 'openExternal').mockResolvedValue(undefined);
const openReference = vi.fn();

const show = (text: ReactNode, openers: Partial<FileLinkOpeners> | null = null) =>
  render(
    <MarkdownSourcesContext value={sources}>
      <CitationContext value={new Map(items.map((item) => [item.id, item]))}>
        <FileLinkContext value={openers as FileLinkOpeners | null}>
          <div className="p-60">{text}</div>
          <p>away</p>
        </FileLinkContext>
      </CitationContext>
    </MarkdownSourcesContext>,
  );

const card = page.getByRole('tooltip');
const chip = page.getByRole('link', { name: '#12' });

beforeEach(async () => {
  vi.clearAllMocks();
  await page.viewport(900, 700);
  await userEvent.hover(document.body);
});

test('draws sources, issues and pull requests, and the keys of what nobody knows', async () => {
  const { container } = await show(
    <CitationGroup
      citeIds={['zzz', 'github_pr:acme/api#12', 'a', 'MAP-7', 'linear:MAP-8', 'S1', 'https://www.e.example/x']}
    />,
  );
  expect(container.querySelector('div')?.textContent).toBe(' MAP-7 #12 zzz MAP-8 S1');
  expect(asked).toHaveBeenLastCalledWith(['zzz', 'linear:MAP-8', 'S1', 'https://www.e.example/x']);
  expect(warmReference.mock.calls).toEqual([['linear:MAP-7'], ['github_pr:acme/api#12']]);
});

test('a sentence with issues, pull requests and pictures is copied as one line', async () => {
  const { container } = await show(
    <p>
      See <CitationGroup citeIds={['MAP-7', 'acme/api#12']} /> and <MarkdownImage src="map.png" alt="a map" /> first.
    </p>,
  );
  getSelection()?.selectAllChildren(container.querySelector('p') as Element);
  expect(String(getSelection())).toBe('See MAP-7 #12 and a map first.');
});

test('shows three sources and counts the others; one preview follows the pointer', async () => {
  await show(<CitationGroup citeIds={['a', 'b', 'blank', 'c', 'd']} />);
  await expect.element(page.getByText('+2')).toBeVisible();
  expect(getLinkImage).toHaveBeenCalledExactlyOnceWith('https://b.example/picture');
  await page.getByRole('link', { name: 'Page a' }).hover();
  await expect.element(card).toHaveTextContent('Page aa.example');
  await page.getByRole('link', { name: 'Page b' }).hover();
  await expect.element(card).toHaveTextContent('Page b');
  await page.getByRole('link', { name: 'blank.example' }).hover();
  await expect.element(card).toHaveTextContent('Nothing was pulled from this page.');
  await page.getByText('away').hover();
  await expect.element(card).not.toBeInTheDocument();
});

test('opens pages of the web alone', async () => {
  await show(<CitationGroup citeIds={['a', 'unsafe']} />);
  await page.getByRole('link', { name: 'Page a' }).click();
  expect(openExternal.mock.calls).toEqual([['https://a.example/']]);
  await page.getByRole('img', { name: 'Page unsafe' }).click();
  expect(openExternal).toHaveBeenCalledTimes(1);
});

test('a chip opens the side panel, or its page with Control held and where there is no panel', async () => {
  const screen = await show(<CitationGroup citeIds={['acme/api#12']} />, { openReference });
  await chip.click();
  expect(openReference).toHaveBeenCalledWith('github_pr', 'acme/api#12', 'PR #12');
  await userEvent.keyboard(' {Enter}'); // these keys are for the composer
  await chip.click({ modifiers: ['Control'] });
  expect(openExternal).toHaveBeenCalledTimes(1);
  await screen.unmount();
  await show(<CitationGroup citeIds={['acme/api#12']} />);
  await chip.click();
  expect(openExternal).toHaveBeenCalledTimes(2);
  expect(openReference).toHaveBeenCalledTimes(1);
});

test('the card of a citation goes when a menu may open', async () => {
  await show(<CitationGroup citeIds={['acme/api#12']} />);
  await chip.hover();
  await expect.element(card).toBeVisible();
  await chip.click({ button: 'right' });
  await expect.element(card).not.toBeInTheDocument();
});

test('a paragraph of citations becomes cards: issues, pull requests, sources, and then what nobody knows', async () => {
  const { container } = await show(<EmbeddedReferenceCards citeKeys={['a', 'zzz', 'acme/api#12', 'MAP-7']} />);
  expect(container.textContent.match(/MAP-7|#12|Page a|zzz/g)).toEqual(['MAP-7', 'MAP-7', '#12', 'Page a', 'zzz']);
  (page.getByRole('link').first().element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}{Tab} ');
  expect(openExternal.mock.calls).toEqual([['https://issues.example/7'], ['https://pulls.example/12']]);
});

function Pills() {
  const { hoverState, ...area } = useHoverGroupState();
  const [activeKey, setActiveKey] = useState<string | null>(null);
  return (
    <HoverStateContext value={hoverState}>
      <div role="none" {...area} onPointerLeave={() => setActiveKey(null)}>
        {['one', 'two'].map((title) => (
          <SourceHoverPreview
            key={title}
            hit={{ title, url: 'https://a.example', highlights: [] }}
            error={title === 'two' ? 'Read failed' : null}
            previewKey={title}
            activeKey={activeKey}
            onActivate={setActiveKey}
            hoverDelayMs={title === 'one' ? 300 : 1_000_000}
          >
            {`pill ${title}`}
          </SourceHoverPreview>
        ))}
      </div>
    </HoverStateContext>
  );
}

test('a preview waits for the pointer to rest, and its neighbours do not once it has opened', async () => {
  await show(<Pills />);
  await page.getByText('pill one').hover();
  expect(card.query()).toBeNull();
  await expect.element(card).toHaveTextContent('one');
  await page.getByText('pill two').hover();
  await expect.element(card).toHaveTextContent('Read failed');
});
