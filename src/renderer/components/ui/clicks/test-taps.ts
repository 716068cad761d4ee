import { cdp } from 'vitest/browser';

/** For tests: a finger taps near the right end of an element. */
export async function tapEndOf(element: Element) {
  const { right, top, height } = element.getBoundingClientRect();
  const scale = (window.frameElement?.getBoundingClientRect().width ?? innerWidth) / innerWidth;
  const finger = { x: (right - 12) * scale, y: (top + height / 2) * scale };
  const devTools = cdp() as { send(method: string, params: object): Promise<unknown> };
  await devTools.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [finger] });
  for (let frame = 0; frame < 4; frame++) await new Promise(requestAnimationFrame); // a finger stays while the page draws
  await devTools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}
