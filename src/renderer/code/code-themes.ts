import type { ThemeRegistration } from 'shiki/types';

type ColorScheme = 'light' | 'dark';
type BaseTheme = typeof import('@pierre/theme/pierre-dark').default;

/** The names under which highlighters know the two themes. */
export const CODE_THEMES = { light: 'vorn-light', dark: 'vorn-dark' } as const;

const BACKGROUNDS = { light: '#f5f5f1', dark: '#161616' };
const FG_ALPHA = 'B3';
const TOKEN_ALPHA = 'D9';

/** Loads the theme for code. It is paler than the one it builds on, so that code stays calm between prose. */
export async function loadCodeTheme(scheme: ColorScheme): Promise<ThemeRegistration> {
  const { default: base } =
    scheme === 'dark' ? await import('@pierre/theme/pierre-dark') : await import('@pierre/theme/pierre-light');
  return {
    ...base,
    name: CODE_THEMES[scheme],
    colors: {
      ...base.colors,
      'editor.background': BACKGROUNDS[scheme],
      'editor.foreground': appendAlpha(base.colors['editor.foreground'], FG_ALPHA),
    },
    tokenColors: base.tokenColors.map(fadeRule),
  } as ThemeRegistration;
}

function fadeRule(rule: BaseTheme['tokenColors'][number]) {
  const foreground = appendAlpha(rule.settings.foreground, TOKEN_ALPHA);
  return foreground === rule.settings.foreground ? rule : { ...rule, settings: { ...rule.settings, foreground } };
}

function appendAlpha(color: string | undefined, alpha: string) {
  return color && /^#[0-9a-f]{6}$/i.test(color) ? color + alpha : color;
}
