import { createHash } from 'node:crypto';
import { isSignInCallback } from '../server/application-links';
import { browserPage, html } from '../server/browser-page';
import { isText, isUuid } from '../server/fields';
import type { Gateway } from '../server/gateway';
import { GatewayError } from '../server/gateway-error';
import { refuseOtherAccounts } from '../server/other-accounts';
import type { Caller } from '../server/sign-ins';
import { Tickets } from '../server/tickets';
import { people } from './people';

/**
 * Signs people in without an account. The start page asks who they are, and its link leads back to the application with
 * a code. Only the application that opened the page can exchange the code (PKCE, RFC 7636).
 */
export function serveSignIn({ http, owner, signIns, clock }: Gateway) {
  const codes = new Tickets<Caller & { challenge: string }>(clock);

  /**
   * Proves to the application that this gateway belongs to the same account. The application asks before it forwards a
   * connection.
   */
  http.onOpen('GET /_owner?question&from&to', ({ query }) => {
    const [remotePort, localPort] = [Number(query.get('from')), Number(query.get('to'))];
    refuseOtherAccounts({ remoteAddress: '127.0.0.1', remotePort, localPort });
    return { proof: owner.answer(query.get('question') ?? '') };
  });

  http.onOpen('GET /auth/start?device_id&challenge&callback&proof', ({ query }) => {
    const deviceId = query.get('device_id');
    const challenge = query.get('challenge');
    const callback = query.get('callback');
    if (!isUuid(deviceId) || !challenge || !isSignInCallback(callback)) {
      throw new GatewayError(400, 'INVALID_REQUEST', 'Start signing in from the application.');
    }
    if (!owner.beginsSignIn(challenge, query.get('proof') ?? '')) {
      throw new GatewayError(403, 'FORBIDDEN', 'This address holds once. Start signing in from the application again.');
    }
    const links = people.map(({ id, name }) => {
      const code = codes.issue({ userId: id, deviceId, challenge });
      return html`<p><a href="${callback}?code=${code}">Continue as ${name}</a></p>`;
    });
    return browserPage(
      'Sign in',
      html`<p>This gateway runs on your own machine and needs no account.</p>
${links}
<p><a href="${callback}?error=access_denied">Cancel</a></p>`,
    );
  });

  http.onOpen('POST /auth/exchange code verifier device_id hostname os', ({ body }) => {
    const grant = codes.redeem(body.need('code', isText));
    const challenge = createHash('sha256').update(body.need('verifier', isText)).digest('base64url');
    if (!grant || grant.challenge !== challenge || grant.deviceId !== body.need('device_id', isText)) {
      throw new GatewayError(400, 'INVALID_CODE', 'This sign-in is no longer valid. Start again.');
    }
    return { token: signIns.issueToken({ userId: grant.userId, deviceId: grant.deviceId }) };
  });
}
