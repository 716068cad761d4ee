import { openShell } from '@vorn/shell/chromium/open-shell';
import type { Shell } from '@vorn/shell/shell';

/**
 * Opens a window with the least that the shell can show, and waits until it is painted. The page has the bridge's port
 * as `port`.
 */
export async function openEmptyWindow(profileDir: string): Promise<Shell> {
  const shell = await openShell({
    profileDir,
    origin: 'https://ui.vorn.invalid',
    headless: true,
    testPort: true,
    contentSecurityPolicy: "default-src 'none'",
    bridgeScript: '(port) => { globalThis.port = port; }',
    decidePermission: () => false,
    drawingFrames: { origin: 'https://drawing-*.invalid', contentSecurityPolicy: "default-src 'none'" },
    serve: async () => ({
      status: 200,
      headers: { 'Content-Type': 'text/html' },
      body: new TextEncoder().encode('<!doctype html><title>Empty</title><p>Empty'),
    }),
  });
  const window = await shell.createWindow({ path: '/' });
  await new Promise<void>((painted) => window.on('ready', painted));
  return shell;
}
