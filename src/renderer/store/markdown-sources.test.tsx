import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { InlineBlobEmbed } from '../markdown/blobs/inline-blob-embed';
import { useStore } from './app-store';
import { reachability } from './gateway/reachability';
import { credential } from './gateway/session-credential';
import { useMarkdownSources } from './markdown-context';
import { SessionMarkdownSources } from './markdown-sources';
import { endSession, startSession } from './session/running-session';
import { SessionScope } from './session/session-scope';
import { wireSessionChrome } from './session-chrome';
import { installSignIn } from './sign-in/install-sign-in';

const BLOB = '6a1f0c52-6d0e-4c39-9a0e-0a4f3ce0b001';
const PICTURE = '<svg xmlns="http://www.w3.org/2000/svg" width="30" height="20"/>';
const meta = { blob_id: BLOB, name: 'a.svg', mime_type: 'image/svg+xml', byte_size: 64, url: '' };

const calls: string[] = [];
let isOut = false;

async function answer(url: string, { headers, body }: { headers: Record<string, string>; body: string }) {
  const { pathname } = new URL(url);
  calls.push(`${headers.Authorization} ${pathname}`);
  if (isOut) throw new TypeError('Failed to fetch');
  if (pathname === '/api/references/resolve') {
    const { tokens } = JSON.parse(body) as { tokens: string[] };
    return Response.json({ items: tokens.map((token) => ({ token, kind: 'linear', id: 'VRN-7', data: {} })) });
  }
  return pathname.endsWith('/meta')
    ? Response.json(meta)
    : new Response(PICTURE, { headers: { 'content-type': 'image/svg+xml' } });
}

afterEach(async () => {
  calls.length = 0;
  await cleanup();
  endSession();
  vi.unstubAllGlobals();
});

function Reference({ token }: { token: string }) {
  return useMarkdownSources().useReferences([token]).get(token)?.id;
}

test('text shows what the session can get, and nothing of it once that is over', async () => {
  const { fetch } = window;
  vi.stubGlobal('fetch', answer);
  onTestFinished(installSignIn(useStore));
  credential.adopt('ada');
  startSession();
  const { container } = await render(
    <SessionScope>
      <SessionMarkdownSources>
        <Reference token="linear:Trail map" />
        <InlineBlobEmbed blobId={BLOB} />
      </SessionMarkdownSources>
    </SessionScope>,
  );
  await expect.poll(() => container.querySelector('img')?.naturalWidth).toBe(30);
  await expect.poll(() => container.textContent).toBe('VRN-7');
  expect(calls.toSorted()).toEqual([
    `Bearer ada /api/blobs/${BLOB}`,
    `Bearer ada /api/blobs/${BLOB}/meta`,
    'Bearer ada /api/references/resolve',
  ]);
  const src = container.querySelector('img')?.src ?? '';
  expect((await fetch(src)).ok).toBe(true);
  startSession();
  await expect.poll(() => fetch(src).catch(() => 'gone')).toBe('gone');
});

test('text that was drawn during an outage gets its citations and pictures when the gateway answers again', async () => {
  isOut = true;
  vi.stubGlobal('fetch', answer);
  onTestFinished(installSignIn(useStore));
  onTestFinished(wireSessionChrome(startSession(), useStore));
  const { container } = await render(
    <SessionScope>
      <SessionMarkdownSources>
        <Reference token="linear:VRN-7" />
        <InlineBlobEmbed blobId={BLOB} />
      </SessionMarkdownSources>
    </SessionScope>,
  );
  await expect.poll(() => container.textContent).toBe('attachment unavailable');
  await expect.poll(() => calls).toContain('Bearer ada /api/references/resolve');
  isOut = false;
  reachability.tellOfAnswer();
  await expect.poll(() => container.querySelector('img')?.naturalWidth).toBe(30);
  await expect.poll(() => container.textContent).toBe('VRN-7');
});
