import { mkdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { chromium } from 'playwright';
import { findBrowser } from '../../../platform/shell/src/find-browser.mjs';
import { runOrThrow } from '../run-or-throw.mjs';

const mark = readFileSync(join(import.meta.dirname, 'icon.svg'), 'utf8');

/** Tells the disk image from the application in it. */
const badge = `
  <circle cx="53.8" cy="53.8" r="11" fill="#f4f4ee"/>
  <path d="M53.8 47.8v12m-5-5 5 5 5-5" stroke="#141414" stroke-width="2.4" stroke-linecap="round" stroke-linejoin="round"/>
</svg>`;

/** Makes the icon of the application, or of its disk image. */
export async function makeIcon(path, { isDiskImage = false } = {}) {
  const images = `${path}.iconset`;
  await drawIcon(images, isDiskImage ? mark.replace('</svg>', badge) : mark);
  runOrThrow('iconutil', ['--convert', 'icns', '--output', path, images]);
  rmSync(images, { recursive: true });
}

/** One image for each size and kind of screen, under the names that macOS wants. */
export async function drawIcon(dir, svg = mark) {
  mkdirSync(dir, { recursive: true });
  const browser = await chromium.launch({ executablePath: findBrowser() ?? undefined });
  try {
    for (const deviceScaleFactor of [1, 2]) {
      const page = await browser.newPage({ deviceScaleFactor });
      await page.setContent(`<style>body { margin: 0 } svg { display: block }</style>${svg}`);
      for (const size of [16, 32, 128, 256, 512]) {
        await page.setViewportSize({ width: size, height: size });
        const name = `icon_${size}x${size}${deviceScaleFactor === 2 ? '@2x' : ''}.png`;
        await page.screenshot({ path: join(dir, name), omitBackground: true });
      }
    }
  } finally {
    await browser.close();
  }
}
