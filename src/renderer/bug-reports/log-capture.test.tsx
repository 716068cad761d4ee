/*
 * Runs the capture against a silenced console and reads back the snapshot.
 */
import { expect, test, vi } from 'vitest';
import { installRendererLogCapture, rendererLogSnapshot } from './log-capture';

test('keeps what is written to the console, and what fails unhandled', async () => {
  // Must come before the installation, which binds the `console.warn` it finds; a later spy would
  // replace the capture.
  const written = vi.spyOn(console, 'warn').mockImplementation(() => {});
  installRendererLogCapture();
  // The second call must do nothing, or the line would be kept twice.
  installRendererLogCapture();
  console.warn('[list] malformed:', { id: 1 });
  expect(written).toHaveBeenCalledExactlyOnceWith('[list] malformed:', { id: 1 });

  // Dispatched by the test, since real errors would make it fail.
  dispatchEvent(new ErrorEvent('error', { message: 'Uncaught no', error: new TypeError('no') }));
  dispatchEvent(
    new PromiseRejectionEvent('unhandledrejection', { promise: Promise.resolve(), reason: new RangeError('far') }),
  );
  const log = rendererLogSnapshot();
  // The time in front is not from `pushLine`, which adds only the level.
  expect(log).toMatch(/^[\d-]+T[\d:.]+Z \[warn\] \[list\] malformed: {"id":1}$/m);
  expect(log.match(/malformed/g)).toHaveLength(1);
  expect(log).toMatch(/\[error\] window\.onerror: Uncaught no TypeError: no\nTypeError: no\n +at /);
  expect(log).toMatch(/\[error\] unhandledrejection: RangeError: far\n/);
});
