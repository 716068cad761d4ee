import { afterEach, expect, test } from 'vitest';
import { cdp } from 'vitest/browser';
import { useStore } from '../store/app-store';
import { followColorScheme } from './color-scheme';
import '../styles/app.css';

const { setColorSchemeOverride } = useStore.getState();
const isDark = () => document.documentElement.classList.contains('dark');
const setSystem = (value: string) =>
  cdp().send('Emulation.setEmulatedMedia', { features: [{ name: 'prefers-color-scheme', value }] });

afterEach(() => setSystem(''));

test('what fades at a hover changes its scheme with all else', () => {
  const stop = followColorScheme();
  setColorSchemeOverride('light');
  const button = document.createElement('button');
  button.className = 'text-muted transition-colors';
  document.body.append(button);
  getComputedStyle(button).getPropertyValue('color');
  setColorSchemeOverride('dark');
  expect(button.getAnimations()).toEqual([]);
  button.className = 'text-primary transition-colors';
  expect(button.getAnimations()).not.toEqual([]);
  button.remove();
  setColorSchemeOverride('system');
  stop();
});

test('the window has the scheme that the user chose, or follows the system', async () => {
  await setSystem('light');
  const stop = followColorScheme();
  expect(isDark()).toBe(false);
  await setSystem('dark');
  await expect.poll(isDark).toBe(true);
  setColorSchemeOverride('light');
  expect(isDark()).toBe(false);
  await setSystem('light');
  setColorSchemeOverride('dark');
  expect(isDark()).toBe(true);
  setColorSchemeOverride('system');
  expect(isDark()).toBe(false);
  stop();
  await setSystem('dark');
  setColorSchemeOverride('dark');
  expect(isDark()).toBe(false);
});
