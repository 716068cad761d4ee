import { httpURL } from '@vorn/gateway-api/environments';
import type { PkceLoginResult } from '@vorn/shared/bridge';
import { getEnvironment } from '../gateway/environment';
import { fetchSession } from '../session/fetch-session';
import { isWindowLocked } from '../session/window-lock';
import type { AcceptedToken } from './stored-sign-in';
import { deleteStoredToken, readNewToken, readStoredToken } from './stored-token';

type SignInFailure = Extract<PkceLoginResult, { success: false }>;

const CANCELLED: SignInFailure = { success: false, error: 'Cancelled', cancelled: true };

/** Signs in through the user's browser, unless the stored token is still valid. `signOut` cancels this. */
export async function pkceAuthLogin(
  onProgress: (text: string) => void,
  signOut: AbortSignal,
): Promise<({ success: true } & AcceptedToken) | SignInFailure> {
  const stored = await readStoredToken();
  if (stored !== null && !signOut.aborted) {
    const probe = await fetchSession(stored);
    if (signOut.aborted || isWindowLocked()) return CANCELLED;
    if (probe.state === 'ok') return { success: true, token: stored, session: probe.session };
    if (probe.state === 'invalid') await deleteStoredToken();
  }
  if (signOut.aborted) return CANCELLED;

  onProgress('Waiting for browser login...');
  const result = await desktopBridge.pkceLogin(httpURL(getEnvironment()));
  if (!result.success) return { ...result, error: result.error || 'Login failed' };
  const token = await readNewToken();
  if (signOut.aborted) {
    await deleteStoredToken();
    return CANCELLED;
  }
  if (token === null) return { success: false, error: 'Token missing after login' };
  const probe = await fetchSession(token);
  if (signOut.aborted) return CANCELLED;
  if (probe.state === 'ok') return { success: true, token, session: probe.session };
  if (probe.state === 'invalid') await deleteStoredToken();
  return { success: false, error: 'Could not load your session. Please try again.' };
}
