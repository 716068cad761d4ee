import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { useModHeld } from './mod-held';
import { addKeyTaker } from './window-keys';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const control = { key: 'Control', ctrlKey: true };
const command = { key: 'Meta', metaKey: true };
const press = (keys: KeyboardEventInit) => document.body.dispatchEvent(event('keydown', keys));
const release = (keys: KeyboardEventInit) => document.body.dispatchEvent(event('keyup', keys));
const event = (type: string, keys: KeyboardEventInit) => new KeyboardEvent(type, { bubbles: true, ...keys });

const Hint = () => useModHeld() && 'Ctrl+1';

async function openHint(platform = 'linux') {
  vi.stubGlobal('desktopBridge', { platform });
  const { rerender, container } = await render(<Hint />);
  return {
    async isShownAfter(ms: number) {
      vi.advanceTimersByTime(ms);
      await rerender(<Hint />);
      return container.textContent === 'Ctrl+1';
    },
  };
}

test.each<[string, string, () => void, boolean]>([
  ['Ctrl', 'linux', () => press(control), true],
  ['Ctrl, as part of a shortcut', 'linux', () => press({ key: 'b', ctrlKey: true }), true],
  ['the key of the system', 'linux', () => press(command), false],
  ['Command', 'darwin', () => press(command), true],
  ['Ctrl', 'darwin', () => press(control), false],
])('shows after a second of %s on %s', async (_, platform, hold, isShown) => {
  const hint = await openHint(platform);
  hold();
  expect(await hint.isShownAfter(999)).toBe(false);
  expect(await hint.isShownAfter(1)).toBe(isShown);
});

test('ends with the key or the focus of the window, and not with another key', async () => {
  const hint = await openHint();
  press(control);
  release({ key: 'b', ctrlKey: true });
  expect(await hint.isShownAfter(1000)).toBe(true);
  release({ key: 'Control' });
  expect(await hint.isShownAfter(0)).toBe(false);

  press(control);
  expect(await hint.isShownAfter(900)).toBe(false);
  dispatchEvent(new FocusEvent('blur'));
  expect(await hint.isShownAfter(1000)).toBe(false);
});

test('hears of keys that somebody else uses', async () => {
  const remove = addKeyTaker({ place: 'dialog', take: () => true });
  const field = document.createElement('input');
  field.onkeyup = (event) => event.stopPropagation();
  document.body.append(field);
  const hint = await openHint();
  press(control);
  expect(await hint.isShownAfter(1000)).toBe(true);
  field.dispatchEvent(event('keyup', { key: 'Control' }));
  expect(await hint.isShownAfter(0)).toBe(false);
  field.remove();
  remove();
});
