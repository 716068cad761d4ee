/*
 * Renders the plug-in pictures in a real browser and checks what they show: the text and place of
 * each bubble, and whether anything is cut off or can take the focus. The entries come from one
 * factory that passes them through the catalog schema, so the components get parsed data. A helper
 * reads the bubbles back from the page by their inline position. The checks of sizes depend on the
 * app's stylesheet, which is why it is imported here.
 */
import { CatalogEntrySchema } from '@vorn/gateway-api/integrations';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { CustomServerDemo } from './custom-server-demo';
import { PluginGallery } from './plugin-gallery';
import '../../../styles/app.css';

/**
 * The input has names in snake case, while the components read `displayName` and `toolNames`, so
 * parsing also does the renaming.
 */
const entry = (slug: string, tool_names: string[] = [], display_name = 'Harbour') =>
  CatalogEntrySchema.parse({
    slug,
    display_name,
    tool_names,
    description: '',
    category: '',
    storage: 'mcp',
    connected: true,
  });

/** Returns the text and the place of each bubble. */
function bubbles() {
  // `element()` throws if several elements match, so this works only with a single picture on the
  // page. The background image doesn't count, since its empty `alt` takes away the role.
  const picture = page.getByRole('img').element();
  // Only bubbles have `left` in their inline style. Label and tool are joined without a space, so
  // "Harbour" and "ring" read "Harbourring".
  return [...picture.querySelectorAll<HTMLElement>('[style*="left"]')].map(
    ({ textContent, style }) => `${textContent} ${style.left} ${style.top}`,
  );
}

// The last case shows that the fixed tools of a slug win over those of the entry: "ring" doesn't
// appear.
test.each([
  ['tides', [], ['Searched Harbour tools 6% 16%']],
  [
    'tides',
    ['read_the_tide', 'ring'],
    ['Searched Harbour tools 6% 16%', 'Harbourread_the_tide 13% 54%', 'Harbourring 47% 35%'],
  ],
  [
    'cloudflare-observability',
    ['ring'],
    [
      'Searched Observability tools 6% 16%',
      'Observabilityobservability_keys 13% 54%',
      'Observabilityobservability_values 47% 35%',
      'Observabilityworkers_list 62% 73%',
    ],
  ],
])('the picture of %s with %j', async (slug, tools, expected) => {
  await render(<PluginGallery entry={entry(slug, tools)} />);
  expect(bubbles()).toEqual(expected);
});

test('a server keeps its tools in the picture until it has others', async () => {
  const names = Array.from({ length: 60 }, (_, i) => `tool_${i}`);
  const { rerender } = await render(<CustomServerDemo entry={entry('own')} toolNames={names} />);
  const drawn = bubbles();
  expect(drawn).toHaveLength(4);
  // The copy has the same names but another identity, so the choice must not change merely because
  // the array is new.
  await rerender(<CustomServerDemo entry={entry('own')} toolNames={[...names]} />);
  expect(bubbles()).toEqual(drawn);
  await rerender(<CustomServerDemo entry={entry('own')} toolNames={['ring']} />);
  expect(bubbles()).toEqual(['Harbourring 6% 16%']);
});

test('long names stay within a narrow picture, and the label is cut last', async () => {
  const tools = ['a_tool_with_a_name_of_28_let', 'another_name_of_28_letters_x', 'one_more_of_as_many_letters_'];
  await render(
    <div style={{ width: 608 }}>
      <PluginGallery entry={entry('tides', tools, 'Tide tables')} />
    </div>,
  );
  const picture = page.getByRole('img').element();
  const right = picture.getBoundingClientRect().right;
  for (const bubble of picture.querySelectorAll('[style*="left"]')) {
    // The bubbles' `maxWidth` keeps 16px free on the right. The check allows one pixel less.
    expect(bubble.getBoundingClientRect().right).toBeLessThanOrEqual(right - 15);
  }
  // The exact match leaves out the search bubble, whose text has more words than the label.
  for (const label of page.getByText('Tide tables', { exact: true }).elements()) {
    expect(label.scrollWidth).toBeLessThanOrEqual(label.clientWidth);
  }
});

test.each([
  ['github', 2],
  ['linear', 3],
  ['x', 3],
])('results of %s are pictures: nothing in them takes the focus, and all fits', async (slug, count) => {
  await render(<PluginGallery entry={entry(slug)} />);
  const pictures = page.getByRole('img', { name: 'vorn' }).elements();
  expect(pictures).toHaveLength(count);
  for (const picture of pictures) {
    expect(picture.querySelectorAll('a, button, input, [tabindex]')).toHaveLength(0);
    expect(picture.scrollHeight).toBe(picture.clientHeight);
    // `truncate` hides what is too long, but `scrollWidth` still counts it. Comparing the texts
    // below makes a failure name them.
    const cut = [...picture.querySelectorAll('.truncate')].filter((text) => text.scrollWidth > text.clientWidth);
    expect(cut.map((text) => text.textContent)).toEqual([]);
  }
});
