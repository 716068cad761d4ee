import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Platform } from '@vorn/shared/bridge';
import { drawingFrameOrigin } from '@vorn/shared/drawing-frames';
import { UI_ORIGIN } from '@vorn/shared/local-images';
import { openShell } from '@vorn/shell/chromium/open-shell';
import { NoDisplayError, type Shell, type ShellOptions } from '@vorn/shell/shell';
import { PROTOCOL_SCHEME } from './app-identity';
import type { CommandLine } from './command-line';
import { createPageFiles } from './page-files';
import { buildContentSecurityPolicy, buildDrawingPolicy, decidePermission } from './security-policy';
import type { ToolboxProgram } from './toolbox/program';
import { loadWindowState, savedPlace } from './windows/window-bounds';

export interface PageHostOptions {
  commandLine: Pick<CommandLine, 'headless' | 'testPort'>;
  userDataDir: string;
  /** The built parts of the application. */
  builtDir: string;
  pageURL: URL;
  toolboxProgram: ToolboxProgram;
}

/** Starts the browser that shows the pages, and sets up what all pages share: files, bridge and policies. */
export async function openPageHost(host: PageHostOptions): Promise<Shell> {
  const { commandLine, userDataDir, builtDir, pageURL, toolboxProgram } = host;
  const own = { platform: process.platform as Platform, hasToolboxModule: existsSync(toolboxProgram.module) };
  const bridgeScript = readFileSync(join(builtDir, 'bridge/index.js'), 'utf8');
  const options: ShellOptions = {
    profileDir: join(userDataDir, 'browser'),
    origin: UI_ORIGIN,
    serve: createPageFiles({ pageDir: join(builtDir, 'renderer'), userDataDir }),
    contentSecurityPolicy: buildContentSecurityPolicy({
      devOrigin: pageURL.origin === UI_ORIGIN ? null : pageURL.origin,
    }),
    drawingFrames: {
      origin: drawingFrameOrigin(pageURL, '*'),
      contentSecurityPolicy: buildDrawingPolicy(pageURL.origin),
    },
    bridgeScript: `(port) => { ${bridgeScript}; bridge(port, ${JSON.stringify(own)}); }`,
    decidePermission,
    headless: commandLine.headless,
    applicationId: PROTOCOL_SCHEME,
    testPort: commandLine.testPort,
    firstWindow: { url: pageURL.href, ...savedPlace(loadWindowState(join(userDataDir, 'config'))) },
  };
  return openShell(options).catch((error) => {
    if (!(error instanceof NoDisplayError)) throw error;
    console.warn(`${error.message} Vorn runs without one: to see it, end it here and start it on a desktop.`);
    return openShell({ ...options, headless: true });
  });
}

/** Returns the address of the page: the built one, or that of the development server. */
export function findPage(
  { ownGateway, walkSignIn }: Pick<CommandLine, 'ownGateway' | 'walkSignIn'>,
  gatewayPort: number | null,
  server = process.env.VORN_PAGE_SERVER,
): URL {
  // Under Wayland, desktops tell a release from a development build by this path.
  const path = __VORN_RELEASE_BUILD__ ? '/index.html' : '/';
  const url = new URL(path, __VORN_RELEASE_BUILD__ || !server ? UI_ORIGIN : server);
  if (gatewayPort !== null) url.searchParams.set('gateway-port', String(gatewayPort));
  if (ownGateway) url.searchParams.set('own-gateway', '1');
  if (walkSignIn) url.searchParams.set('sign-in', '1');
  return url;
}
