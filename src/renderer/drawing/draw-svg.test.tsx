import { expect, test } from 'vitest';
import { drawSvg } from './draw-svg';

const svg = (content: string) =>
  new Blob([`<svg xmlns="http://www.w3.org/2000/svg" width="30" height="20">${content}</svg>`], {
    type: 'image/svg+xml',
  });

test('draws', async () => {
  const drawn = await drawSvg(svg('<rect width="15" height="20" fill="red"/>'));
  const image = new Image();
  image.src = URL.createObjectURL(drawn);
  await image.decode();
  expect([image.naturalWidth, image.naturalHeight]).toEqual([30, 20]);
});
