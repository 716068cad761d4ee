import { createHash, randomBytes } from 'node:crypto';
import { isText, isUuid } from '../frame/fields';
import type { Gateway } from '../frame/gateway';
import { GatewayError } from '../frame/gateway-error';
import { Reply } from '../frame/http';
import type { Caller } from '../frame/sign-ins';
import { people } from './people';

const CALLBACK = 'vorn://callback';
const CODE_LIFETIME_MS = 10 * 60_000;

interface Grant extends Caller {
  challenge: string;
  expiresAt: number;
}

/**
 * Signing in without an account: the start page asks who you are, and its link leads back to the application with a
 * code. Only the application that opened the page can prove that the code is meant for it (RFC 7636).
 */
export function serveSignIn({ http, signIns }: Gateway) {
  const grants = new Map<string, Grant>();

  function issueCode(grant: Omit<Grant, 'expiresAt'>): string {
    for (const [code, { expiresAt }] of grants) if (expiresAt < Date.now()) grants.delete(code);
    const code = randomBytes(24).toString('base64url');
    grants.set(code, { ...grant, expiresAt: Date.now() + CODE_LIFETIME_MS });
    return code;
  }

  http.onOpen('GET /auth/start', ({ query }) => {
    const deviceId = query.get('device_id');
    const challenge = query.get('challenge');
    if (!isUuid(deviceId) || !challenge || query.get('callback') !== CALLBACK) {
      throw new GatewayError(400, 'INVALID_REQUEST', 'Start signing in from the application.');
    }
    const links = people.map(({ id, name }) => {
      const code = issueCode({ userId: id, deviceId, challenge });
      return `<p><a href="${CALLBACK}?code=${code}">Continue as ${name}</a></p>`;
    });
    return new Reply(
      200,
      { 'content-type': 'text/html; charset=utf-8', 'cache-control': 'no-store' },
      startPage(links),
    );
  });

  http.onOpen('POST /auth/exchange', ({ body }) => {
    const code = body.need('code', isText);
    const grant = grants.get(code);
    grants.delete(code);
    const challenge = createHash('sha256').update(body.need('verifier', isText)).digest('base64url');
    const isProven = grant?.challenge === challenge && grant.deviceId === body.need('device_id', isText);
    if (!isProven || grant.expiresAt < Date.now()) {
      throw new GatewayError(400, 'INVALID_CODE', 'This sign-in is no longer valid. Start again.');
    }
    return { token: signIns.issueToken({ userId: grant.userId, deviceId: grant.deviceId }) };
  });
}

const startPage = (links: string[]) => `<!doctype html>
<html lang="en">
<title>Sign in</title>
<style>body { font: 16px/1.5 system-ui; max-width: 24rem; margin: 20vh auto; color-scheme: light dark }</style>
<h1>Sign in</h1>
<p>This gateway runs on your own machine and needs no account.</p>
${links.join('\n')}
<p><a href="${CALLBACK}?error=access_denied">Cancel</a></p>
</html>
`;
