import { fitImageDimensions, IMAGE_MAX_DIMENSION } from '@vorn/gateway-api/image-limits';
import { toPng } from './to-png';

/** A part of a drawing, in fractions of its width and height. */
export interface Part {
  x: number;
  y: number;
  width: number;
  height: number;
  /** How many pixels of the screen the whole drawing is wide and high. */
  pixels: readonly [wide: number, high: number];
}

/** Pixels of a first picture for each pixel of its drawing. */
const DENSITY = 2;
/** The limits of its longer side. A small icon can fill a tile. */
const MIN_SIDE = 320;
const MAX_SIDE = 800;

/** How wide a drawing becomes that takes the width of its column. None is so wide by itself. */
const COLUMN = 1120.5;

const LARGE = { width: IMAGE_MAX_DIMENSION, height: IMAGE_MAX_DIMENSION };

/** The end of all animations. A picture of their beginning is often empty. */
const AT_REST = '<style xmlns="http://www.w3.org/2000/svg">*{animation-delay:-99s!important}</style>';
const SCHEMES = `<style>@media (prefers-color-scheme:dark){.light{display:none}}@media (prefers-color-scheme:light){.dark{display:none}}</style>`;

/** Returns an SVG of the same size that contains only a picture of this one. A part can be sharper than the rest. */
export async function drawSvg({ svg, part }: { svg: Blob; part?: Part }): Promise<Blob> {
  const { image, source, width, height } = await load(svg);
  const hasSchemes = /prefers-color-scheme|light-dark/.test(source);
  const longest = Math.max(width, height);
  const scale = Math.min(Math.max(DENSITY, MIN_SIDE / longest), MAX_SIDE / longest);
  const size = width === COLUMN ? '' : `width="${width}" height="${height}"`;
  let drawn = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" ${size}>`;
  if (hasSchemes) drawn += SCHEMES;
  for (const scheme of hasSchemes ? ['light', 'dark'] : ['light']) {
    image.style.colorScheme = scheme;
    const isWhole = part?.width === 1 && part.height === 1;
    const rest = isWhole
      ? ''
      : drawPart(
          image,
          { x: 0, y: 0, width: 1, height: 1, pixels: [Math.ceil(width * scale), Math.ceil(height * scale)] },
          part,
        );
    drawn += `<g class="${scheme}">${rest}${part ? drawPart(image, part) : ''}</g>`;
  }
  return new Blob([drawn, '</svg>'], { type: 'image/svg+xml' });
}

/** Returns an element with a picture of a part. It is empty where another part will lie. */
function drawPart(image: HTMLImageElement, { x, y, width, height, pixels: [wide, high] }: Part, other?: Part): string {
  const full = image.getBoundingClientRect();
  const left = Math.floor(x * wide);
  const top = Math.floor(y * high);
  const context = openCanvas(Math.ceil(width * wide), Math.ceil(height * high));
  const { canvas } = context;
  context.drawImage(image, -left, -top, wide, high);
  if (other) context.clearRect(other.x * wide, other.y * high, other.width * wide, other.height * high);
  const across = (count: number) => (count * full.width) / wide;
  const down = (count: number) => (count * full.height) / high;
  return `<image x="${across(left)}" y="${down(top)}" width="${across(canvas.width)}" height="${down(canvas.height)}" preserveAspectRatio="none" href="${canvas.toDataURL()}"/>`;
}

/** Returns the drawing on white paper, as large as a message may carry it. */
export async function svgToPng(svg: Blob): Promise<Blob> {
  const { image, source } = await load(svg);
  const [root = ''] = /<(?:\w+:)?svg[^>]*>/.exec(source) ?? [];
  const hasSize = /\s(?:width|height)\s*=\s*["']\s*[\d.]+\s*[a-z]*\s*["']/i.test(root);
  const { width, height } = hasSize ? fitImageDimensions(image.naturalWidth, image.naturalHeight) : LARGE;
  const context = openCanvas(width, height);
  context.fillStyle = 'white';
  context.fillRect(0, 0, width, height);
  context.drawImage(image, 0, 0, width, height);
  return toPng(context.canvas);
}

/** Shows the drawing in the frame, where the browser gives it its size and colours. */
async function load(svg: Blob) {
  let bytes = await svg.bytes();
  const source = new TextDecoder().decode(bytes);
  if (source.includes('@keyframes')) {
    const end = source.lastIndexOf('</');
    bytes = new TextEncoder().encode(source.slice(0, end) + AT_REST + source.slice(end));
  }
  const image = new Image();
  // With an address of the frame, the browser would let nobody read a picture that holds HTML.
  image.src = `data:image/svg+xml;base64,${bytes.toBase64()}`;
  document.body.style.width = `${COLUMN}px`;
  document.body.replaceChildren(image);
  await new Promise((resolve, reject) => {
    image.onload = resolve;
    image.onerror = () => reject(new Error('SVG failed to rasterize'));
  });
  const { width, height } = image.getBoundingClientRect();
  return { image, source, width, height };
}

function openCanvas(width: number, height: number) {
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  // Else the browser would draw in the process that all windows share.
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('There is no canvas to draw on.');
  return context;
}
