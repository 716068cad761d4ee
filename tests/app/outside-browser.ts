import { on, once } from 'node:events';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { chromium, type Page } from 'playwright';
import { findBrowser } from '../../platform/shell/src/find-browser.mjs';

/**
 * Opens the person's own browser, beside the application. Each address that the application opens becomes a page in it.
 */
export async function openOutsideBrowser() {
  const server = createServer();
  const requests = on(server, 'request') as AsyncIterator<[IncomingMessage, ServerResponse]>;
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const browser = await chromium.launch({ executablePath: findBrowser() ?? undefined });

  // The application runs the desktop's program for opening addresses. This one passes them on to the test.
  const programs = await mkdtemp(join(tmpdir(), 'vorn-browser-'));
  const { port } = server.address() as AddressInfo;
  const program = `#!${process.execPath}
fetch('http://127.0.0.1:${port}/?' + encodeURIComponent(process.argv[2]));`;
  for (const name of ['xdg-open', 'open']) await writeFile(join(programs, name), program, { mode: 0o755 });

  return {
    /** Environment variables with which an application finds this browser. */
    env: {
      PATH: programs + delimiter + process.env.PATH,
      SHELL: '', // a shell would set another path
      BROWSER: 'there is one',
    },
    /** Returns the page of the next address that the application opens, or has opened already. */
    async nextPage(): Promise<Page> {
      const [request, response] = (await requests.next()).value;
      response.end();
      const page = await browser.newPage();
      await page.goto(decodeURIComponent(String(request.url).slice(2)));
      return page;
    },
    async close() {
      await browser.close();
      server.close();
      await rm(programs, { recursive: true });
    },
  };
}

/** Clicks a link or button that leads back to the application, and returns its address. */
export async function leadBack(page: Page, name: string): Promise<string> {
  const leaving = page.waitForRequest(/^vorn-dev:/);
  await page.getByRole('link', { name }).or(page.getByRole('button', { name })).first().click();
  return (await leaving).url();
}
