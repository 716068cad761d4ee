/// <reference lib="esnext.typedarrays" />

/** The canvas makes no file of its own until the browser is idle, which can take a second in a frame. */
export function toPng(canvas: HTMLCanvasElement): Blob {
  const [, png = ''] = canvas.toDataURL().split(',');
  return new Blob([Uint8Array.fromBase64(png)], { type: 'image/png' });
}
