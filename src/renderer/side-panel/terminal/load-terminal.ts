import { lazy } from 'react';

const FONTS = ['12px "JetBrains Mono"', '600 12px "JetBrains Mono"'];

/** Loaded when the first job is shown, together with the font, in which the terminal measures its columns. */
export const OutputTerminal = lazy(async () => {
  const [module] = await Promise.all([import('./output-terminal'), ...FONTS.map((font) => document.fonts.load(font))]);
  return module;
});
