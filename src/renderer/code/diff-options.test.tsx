import { getHighlighterIfLoaded } from '@pierre/diffs';
import { MultiFileDiff } from '@pierre/diffs/react';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { CODE_THEMES } from './code-themes';
import { DIFF_SEPARATOR_CSS, DIFF_STYLE, diffRenderOptions, isCodeThemeLoaded, preloadCodeTheme } from './diff-options';
import '../styles/app.css';

test('a type of files is ready for diffs once its grammar and both themes are there', async () => {
  expect(isCodeThemeLoaded('seats.ts')).toBe(false);
  await preloadCodeTheme('seats.ts');
  expect(isCodeThemeLoaded('other/hold.mts')).toBe(true);
  expect(isCodeThemeLoaded('seats.py')).toBe(false);
  expect(getHighlighterIfLoaded({ theme: CODE_THEMES, lang: 'typescript' })).toBeDefined();
});

test.each([
  { scheme: 'light', more: {} },
  { scheme: 'light', more: { hunkSeparators: 'line-info', unsafeCSS: DIFF_SEPARATOR_CSS } as const },
  { scheme: 'dark', more: {} },
])('a fifth of what a changed line stands on is its signal colour ($scheme, $more)', async ({ scheme, more }) => {
  document.documentElement.classList.toggle('dark', scheme === 'dark');
  const mixed = (signal: string) => `color-mix(in lab, var(--color-popover-bg) 80%, var(--color-${signal}))`;
  const { container } = await render(
    <>
      <MultiFileDiff
        oldFile={{ name: 'a.txt', contents: 'a\nb\n' }}
        newFile={{ name: 'a.txt', contents: 'a\nc\n' }}
        options={{ ...diffRenderOptions(scheme === 'dark'), ...more }}
        style={DIFF_STYLE}
      />
      {['error', 'success'].map((signal) => (
        <p key={signal} style={{ backgroundColor: mixed(signal) }} />
      ))}
    </>,
  );
  const ground = (element: Element) => getComputedStyle(element).backgroundColor;
  const lines = () => container.firstElementChild?.shadowRoot?.querySelectorAll('[data-line-type^=change][data-line]');
  await vi.waitFor(() => expect(lines()).toHaveLength(2));
  expect([...(lines() ?? [])].map(ground)).toEqual([...container.querySelectorAll('p')].map(ground));
  document.documentElement.classList.remove('dark');
});
