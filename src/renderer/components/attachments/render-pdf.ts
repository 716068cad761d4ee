import { openPdf } from './open-pdf';

/** Returns the upper (or left) square of the first page as an image URL. The image is `pixels` wide. */
export async function renderFirstPage(bytes: Uint8Array, pixels: number): Promise<string> {
  const loading = openPdf(bytes);
  try {
    const page = await (await loading.promise).getPage(1);
    const { width, height } = page.getViewport({ scale: 1 });
    const viewport = page.getViewport({ scale: pixels / Math.min(width, height) });
    const canvas = createCanvas(Math.ceil(viewport.width), Math.ceil(viewport.height));
    await page.render({ canvas, viewport }).promise;

    const side = Math.min(canvas.width, canvas.height);
    const square = createCanvas(side, side);
    const context = square.getContext('2d');
    if (!context) throw new Error('no 2d context');
    context.drawImage(canvas, 0, 0);
    return square.toDataURL('image/png');
  } finally {
    await loading.destroy();
  }
}

function createCanvas(width: number, height: number) {
  const canvas = document.createElement('canvas');
  return Object.assign(canvas, { width, height });
}
