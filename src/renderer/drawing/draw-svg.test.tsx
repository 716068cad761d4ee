import { expect, test } from 'vitest';
import { drawSvg } from './draw-svg';
import { svgToPng } from './frame/svg';

const svg = (attributes: string, content = '<rect width="50%" height="100%" fill="red"/>') =>
  new Blob([`<svg xmlns="http://www.w3.org/2000/svg" ${attributes}>${content}</svg>`], { type: 'image/svg+xml' });

/** Shows a picture in a column, and returns its size there and in itself. */
async function layOut(picture: Blob, scheme = 'light') {
  const column = document.createElement('div');
  column.style.cssText = `width: 700px; color-scheme: ${scheme}`;
  const image = new Image();
  image.src = URL.createObjectURL(picture);
  column.append(image);
  document.body.append(column);
  await image.decode();
  const { width, height } = image.getBoundingClientRect();
  return { image, size: [width, height, image.naturalWidth, image.naturalHeight] };
}

async function colorsOf(picture: Blob, scheme?: string) {
  const { image } = await layOut(picture, scheme);
  const context = new OffscreenCanvas(8, 8).getContext('2d');
  context?.drawImage(image, 0, 0, 8, 8);
  return [1, 6].map((x) => context?.getImageData(x, 4, 1, 1).data.join(' '));
}

const RED = '255 0 0 255';
const BLUE = '0 0 255 255';
const NONE = '0 0 0 0';
const BLUE_AT_NIGHT =
  '<style>rect{fill:red}@media(prefers-color-scheme:dark){rect{fill:blue}}</style><rect width="8" height="8"/>';

test.each([
  'width="30" height="20"',
  'width="30.5mm" height="2em" viewBox="0 0 9 9"',
  'width="40" viewBox="0 0 20 10"',
  'width="100%" height="40" viewBox="0 0 20 10" preserveAspectRatio="xMaxYMin slice"',
  'viewBox="5 5 20 10"',
  'width="100%" height="100%" viewBox="0 0 20 10"',
  'width="100%"',
  '',
  'width="100000" height="50000"',
])('a picture takes the place of its drawing: %s', async (attributes) => {
  const drawn = await drawSvg(svg(attributes, '<image href="x"/>'));
  expect((await layOut(drawn)).size).toEqual((await layOut(svg(attributes))).size);
});

test("a picture looks like its drawing, in the window's colours and at the end of its animations", async () => {
  expect(await colorsOf(await drawSvg(svg('width="8" height="8"')))).toEqual([RED, NONE]);
  const html = `<foreignObject width="8" height="8"><p xmlns="http://www.w3.org/1999/xhtml" style="background:red;margin:0;height:8px"/></foreignObject>`;
  expect(await colorsOf(await drawSvg(svg('width="8" height="8"', html)))).toEqual([RED, RED]);
  const fading = '<style>@keyframes a{from{opacity:0}to{opacity:1}}rect{opacity:0;animation:a 1s 1s forwards}</style>';
  const drawn = await drawSvg(svg('viewBox="0 0 8 8"', fading + BLUE_AT_NIGHT));
  expect(await colorsOf(drawn)).toEqual([RED, RED]);
  expect(await colorsOf(drawn, 'dark')).toEqual([BLUE, BLUE]);
});

test('what people look at closely is drawn in its size on the screen', async () => {
  const whole = await drawSvg(svg('width="8" height="8"'), { width: 33, height: 31 });
  expect(await colorsOf(whole)).toEqual([RED, NONE]);
  const part = { x: 800, y: 0, width: 1600, height: 800 };
  expect(await colorsOf(await drawSvg(svg('width="8" height="8"'), { width: 3200, height: 3200, part }))).toEqual([
    RED,
    NONE,
  ]);
});

test('a message has a drawing in its colours for white paper, also on a dark desktop', async () => {
  document.body.style.colorScheme = 'dark';
  expect(await colorsOf(await svgToPng(svg('width="8" height="8"', BLUE_AT_NIGHT)))).toEqual([RED, RED]);
});
