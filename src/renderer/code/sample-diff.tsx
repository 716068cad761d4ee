import { MultiFileDiff } from '@pierre/diffs/react';
import { useIsDarkTheme } from '../components/ui/use-is-dark-theme';
import { DIFF_FLUSH_STYLE, DIFF_SEPARATOR_CSS, diffRenderOptions } from './diff-options';

const rest = Array.from({ length: 12 }, (_, index) => `export const seat${index + 1} = hold(${index + 1});\n`).join('');
const BEFORE = `import { hold } from './hold';\n\nconst HOLD_MS = 60_000;\n${rest}`;
const AFTER = BEFORE.replace('60_000', '10 * 60_000').replace('hold(11)', "hold(11, { reason: 'payment' })");

export default function SampleDiff() {
  const isDark = useIsDarkTheme();
  return (
    <MultiFileDiff
      oldFile={{ name: 'seats.ts', contents: BEFORE }}
      newFile={{ name: 'seats.ts', contents: AFTER }}
      options={{ ...diffRenderOptions(isDark), hunkSeparators: 'line-info', unsafeCSS: DIFF_SEPARATOR_CSS }}
      style={DIFF_FLUSH_STYLE}
    />
  );
}
