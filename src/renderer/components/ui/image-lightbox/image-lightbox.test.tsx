/*
 * Runs the viewer in a real browser, with layout, and checks its zooming, panning, closing,
 * copying and saving. Many of the tests go through `open`, which returns only when the image has
 * loaded, the viewer has drawn its size and the settling time has passed. Most presses are
 * dispatched as events with exact window coordinates, since the viewer judges a press by its
 * position. The sizes expected below follow from the viewport that is set before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { drawSvg } from '../../../drawing/draw-svg';
import { originals } from '../../../drawing/originals';
import { passTime, SETTLE_MS } from '../../../keys/settled';
import { Modal } from '../dialogs/modal';
import { imageFilename } from './image-files';
import { ImageLightbox } from './image-lightbox';
import '../../../styles/app.css';

const onClose = vi.fn();
beforeEach(async () => {
  onClose.mockClear();
  // The fitted size depends on the window: 55vw are 550 pixels here, and 65vh are 520.
  await page.viewport(1000, 800);
});

const drawing = (width: number) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${width / 2}"><rect width="100%" height="100%"/></svg>`;

async function open(width: number, src = `data:image/svg+xml,${encodeURIComponent(drawing(width))}`) {
  // A load event doesn't bubble, so the document can only see it while capturing. The listener has
  // to be there before rendering, or a quick load would be missed and the promise would never
  // resolve.
  const loaded = new Promise((resolve) => document.addEventListener('load', resolve, { capture: true, once: true }));
  const viewer = <ImageLightbox src={src} onClose={onClose} />;
  const { rerender } = await render(viewer);
  const image = page.getByRole('img').element() as HTMLImageElement;
  await loaded;
  await new Promise((resolve) => setTimeout(resolve)); // the viewer gets the event after this test
  await rerender(viewer); // so that the viewer has drawn the change
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  // The viewer ignores clicks on an image that has only just appeared, so the tests below move
  // past that time.
  passTime(SETTLE_MS);
  return { image, layer: page.getByRole('dialog').element() };
}

/**
 * React listens at the root of the page, so an event that doesn't bubble would never reach the
 * handlers.
 */
const at = (clientX: number, clientY: number) => ({ bubbles: true, cancelable: true, clientX, clientY });

test('fits the image, and zooms about the pointer within bounds', async () => {
  const { image, layer } = await open(4000);
  const widthOf = () => image.getBoundingClientRect().width;
  // The drawing is 4000 by 2000, so the width limit of 550 applies; the height is then 275, well
  // below 520.
  expect(widthOf()).toBeCloseTo(550, 0);

  const wheel = (deltaY: number, ctrlKey = true) => {
    const event = new WheelEvent('wheel', { ...at(400, 350), deltaY, ctrlKey });
    layer.dispatchEvent(event);
    return event.defaultPrevented;
  };
  // Without Ctrl the wheel is left to the browser for scrolling.
  expect(wheel(100, false)).toBe(false);
  expect(wheel(-500)).toBe(true); // counts as 80
  // The factor is exp(80 / 200), about 1.49, which makes the image about 820 pixels wide.
  await vi.waitFor(() => expect(widthOf()).toBeCloseTo(550 * Math.exp(0.4), 0));
  const zoomIn = async () => {
    const width = widthOf();
    wheel(-80);
    await vi.waitFor(() => expect(widthOf()).toBeGreaterThan(width));
  };
  for (let turn = 0; turn < 3; turn++) await zoomIn();
  // Three more steps lead from 820 to about 2724 pixels. From there the scroll box can move the
  // image both ways, which keeping a point in place requires.
  const before = image.getBoundingClientRect(); // larger than the window by now
  await zoomIn();
  const after = image.getBoundingClientRect();
  // The part of the image under the pointer, as a fraction of its size, must be the same before
  // and after the step.
  expect((400 - after.left) / after.width).toBeCloseTo((400 - before.left) / before.width, 2);
  expect((350 - after.top) / after.height).toBeCloseTo((350 - before.top) / before.height, 2);

  for (let turn = 0; turn < 20; turn++) {
    wheel(80);
    // A step starts from the width on screen, so it has to wait until the last one has been drawn.
    await new Promise(requestAnimationFrame);
  }
  // Twenty steps would shrink the image to a few pixels, but the lowest scale of 1/32 stops it at
  // 125.
  expect(widthOf()).toBeCloseTo(4000 / 32, 0);
});

test('shows the natural size on a double click, and pans there without closing', async () => {
  const { image, layer } = await open(3000);
  image.dispatchEvent(new MouseEvent('dblclick', at(500, 400)));
  await vi.waitFor(() => expect(image.getBoundingClientRect().width).toBe(3000));
  await vi.waitFor(() => expect(layer).toHaveClass('cursor-grab'));

  layer.setPointerCapture = () => {}; // there is no such pointer
  const drag = async (by: number) => {
    const { scrollLeft } = layer;
    const pointer = { button: 0, pointerId: 7 };
    layer.dispatchEvent(new PointerEvent('pointerdown', { ...at(10, 10), ...pointer }));
    layer.dispatchEvent(new PointerEvent('pointermove', { ...at(10 - by, 10), ...pointer }));
    layer.dispatchEvent(new PointerEvent('pointerup', { ...at(10 - by, 10), ...pointer }));
    // Dragging to the left moves the view to the right by the same distance.
    expect(layer.scrollLeft - scrollLeft).toBe(by);
    layer.scrollTo(0, 0); // so that the image doesn't cover the corner
    // The point lies in the padding around the image, so nothing but the drag before it can keep
    // this click from closing the viewer.
    layer.dispatchEvent(new MouseEvent('click', at(10, 10)));
  };
  // Five pixels exceed the slop of four and make a drag; the three pixels below still count as a
  // click, although they pan too.
  await drag(5);
  expect(onClose).not.toHaveBeenCalled();
  await drag(3);
  expect(onClose).toHaveBeenCalledOnce();
});

test('pans as soon as the window is smaller than the image', async () => {
  const { image, layer } = await open(900);
  image.dispatchEvent(new MouseEvent('dblclick', at(500, 400)));
  await vi.waitFor(() => expect(image.getBoundingClientRect().width).toBe(900));
  // The image and its padding take less than the 1000 pixels of the window, so there is nothing to
  // pan yet.
  expect(layer).not.toHaveClass('cursor-grab');
  // The scale stays the same here; only the observed size of the layer changes.
  await page.viewport(600, 800);
  await vi.waitFor(() => expect(layer).toHaveClass('cursor-grab'));
});

test('closes on a click beside the image, and on Escape before the dialog beneath', async () => {
  const closeDialog = vi.fn();
  await render(
    <Modal onClose={closeDialog}>
      <button type="button">Beneath</button>
    </Modal>,
  );
  const src = URL.createObjectURL(new Blob([drawing(400)], { type: 'image/svg+xml' }));
  await render(<ImageLightbox src={src} onClose={onClose} />);
  await userEvent.keyboard('{Escape}');
  expect(onClose).toHaveBeenCalledOnce();

  // The mock doesn't unmount the viewer, so it is still open. Tab must stay among its buttons and
  // not reach the one beneath.
  await userEvent.keyboard('{Tab}{Tab}{Tab}');
  expect(document.activeElement).toHaveAccessibleName('Copy image');
  const image = page.getByRole('img').element();
  passTime(SETTLE_MS);
  image.dispatchEvent(new MouseEvent('click', at(500, 400)));
  expect(onClose).toHaveBeenCalledOnce();
  // The target is the image both times, yet this click closes the viewer, as its coordinates lie
  // outside the image.
  image.dispatchEvent(new MouseEvent('click', at(20, 20)));
  expect(onClose).toHaveBeenCalledTimes(2);
  expect(closeDialog).not.toHaveBeenCalled();
});

test('copies any image as a PNG of its size, and says when that fails', async () => {
  const written: ClipboardItem[] = [];
  const write = vi.spyOn(navigator.clipboard, 'write').mockImplementation(async (items) => void written.push(...items));
  const src = URL.createObjectURL(new Blob([drawing(400)], { type: 'image/svg+xml' }));
  await open(400, src);
  const copy = page.getByRole('button', { name: 'Copy image' });
  await copy.click();
  await vi.waitFor(() => expect(copy.element().querySelector('.lucide-circle-check')).not.toBeNull());
  const png = await written[0]?.getType('image/png');
  // Decoding the blob shows the real size of the PNG, with half the width as height, as in the
  // drawing.
  expect(await createImageBitmap(png as Blob)).toMatchObject({ width: 400, height: 200 });

  write.mockRejectedValue(new Error('refused'));
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  await copy.click();
  await vi.waitFor(() => expect(copy.element().querySelector('.lucide-octagon-x')).not.toBeNull());
  // A refused copy is shown on the button and logged once, and the viewer stays open.
  expect(logged).toHaveBeenCalledOnce();
  expect(onClose).not.toHaveBeenCalled();
});

test('draws an SVG anew whenever it is seen larger, and saves it as it was', async () => {
  const svg = new Blob([drawing(400)], { type: 'image/svg+xml' });
  const src = URL.createObjectURL(await drawSvg(svg));
  // The address shows a drawn picture, while the SVG it came from is registered as its original.
  originals.set(src, svg);
  const { image, layer } = await open(400, src);
  await vi.waitFor(() => expect(image.src).not.toBe(src));
  const first = image.src;
  layer.dispatchEvent(new WheelEvent('wheel', { ...at(500, 400), deltaY: -80, ctrlKey: true }));
  await vi.waitFor(() => expect(image.src).not.toBe(first));
  // The sharper picture must still report 400 as its natural width, because the zoomed width is
  // that number times the scale.
  await vi.waitFor(() => expect([image.complete, image.naturalWidth]).toEqual([true, 400]));

  // The replaced click keeps the browser from downloading and passes on the address instead. It
  // must be in place before the button is pressed.
  const saved = new Promise<string>((resolve) =>
    vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
      resolve(this.href);
    }),
  );
  await page.getByRole('button', { name: 'Download image' }).click();
  expect(await (await fetch(await saved)).text()).toBe(drawing(400));
});

test('takes presses on the buttons of a large image for these alone', async () => {
  vi.spyOn(navigator.clipboard, 'write').mockResolvedValue();
  const { image } = await open(1500, URL.createObjectURL(new Blob([drawing(1500)], { type: 'image/svg+xml' })));
  await page.getByRole('img').dblClick();
  await vi.waitFor(() => expect(image.getBoundingClientRect().width).toBe(1500));
  const copy = page.getByRole('button', { name: 'Copy image' });
  await copy.dblClick();
  await vi.waitFor(() => expect(copy.element().querySelector('.lucide-circle-check')).not.toBeNull());
  // Had the double click reached the layer, the image would have gone back to its fitted width of
  // 550.
  expect(image.getBoundingClientRect().width).toBe(1500);
});

test.each([
  ['image/webp', 'shot.PNG', 'shot.PNG'],
  ['image/webp', 'a shot', 'image.webp'],
  ['image/jpeg', undefined, 'image.jpg'],
  ['image/x-icon', undefined, 'image.x-icon'],
  ['text/html', undefined, 'image.png'],
])('names a download of type %s from "%s": %s', (type, candidate, name) => {
  expect(imageFilename(type, candidate)).toBe(name);
});
