import { mkdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { chromium } from 'playwright';
import { findBrowser } from '../../../platform/shell/src/find-browser.mjs';
import { runOrThrow } from '../run-or-throw.mjs';

const mark = readFileSync(join(import.meta.dirname, 'icon.svg'), 'utf8');

/** An arrow that tells the disk image's icon from the application's. */
const badge = `
  <circle cx="53.6" cy="53.6" r="11.8" fill="#f4f4ee"/>
  <path d="M53.6 47v13m-5.5-5.5 5.5 5.5 5.5-5.5" stroke="#141414" stroke-width="2.6" stroke-linecap="round" stroke-linejoin="round"/>
</svg>`;

/** @param {string} path */
export const buildIcon = (path) => convert(mark, path);
/** @param {string} path */
export const buildDmgIcon = (path) => convert(mark.replace('</svg>', badge), path);

async function convert(svg, path) {
  const images = `${path}.iconset`;
  await drawIcon(svg, images);
  runOrThrow('iconutil', ['--convert', 'icns', '--output', path, images]);
  rmSync(images, { recursive: true });
}

/** Draws an image for each size and screen density, under the names that macOS expects. */
async function drawIcon(svg, dir) {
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
