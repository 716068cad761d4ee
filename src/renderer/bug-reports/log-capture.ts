/*
 * Copies console output and unhandled errors into one shared buffer, from which reports take a
 * snapshot.
 */
import { formatArgs, LineBuffer } from '@vorn/shared/log-lines';

type Level = 'log' | 'info' | 'warn' | 'error';

const lines = new LineBuffer();
let isInstalled = false;

/** Begins to keep console output and unhandled errors for problem reports. */
export function installRendererLogCapture() {
  // A second run would wrap the wrappers and keep each line twice.
  if (isInstalled) return;
  isInstalled = true;
  for (const level of ['log', 'info', 'warn', 'error'] as const) {
    // Bound before the replacement; calling `console[level]` inside the wrapper would call the
    // wrapper itself without end.
    const write = console[level].bind(console);
    console[level] = (...args: unknown[]) => {
      write(...args);
      pushLine(level, args);
    };
  }
  addEventListener('error', ({ message, error }) => pushLine('error', [`window.onerror: ${message}`, error]));
  addEventListener('unhandledrejection', ({ reason }) => pushLine('error', ['unhandledrejection:', reason]));
}

export const pushLine = (level: Level, args: readonly unknown[]) => lines.push(`[${level}] ${formatArgs(args)}`);

/** The oldest line first. */
export const rendererLogSnapshot = () => lines.snapshot();
