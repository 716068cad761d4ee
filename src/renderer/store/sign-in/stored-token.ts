import { getEnvironment } from '../gateway/environment';
import { logHttpError } from '../gateway/log-http-error';
import { credential } from '../gateway/session-credential';

// All windows share the stored token. This one makes it its credential once it knows whose it is.

/** Where the windows read which gateway the token is for: in a development build, each may be at another one. */
const ENVIRONMENT_KEY = 'vorn:sign-in-environment';

function isForAnotherGateway() {
  const environment = localStorage.getItem(ENVIRONMENT_KEY);
  return environment !== null && environment !== getEnvironment();
}

/** The token was to be deleted: this window does not take it up again, be it still there. */
let isDiscarded = false;

/** Returns the window's own token when the stored one cannot be read, or is none for its gateway. */
export async function readStoredToken(): Promise<string | null> {
  if (isDiscarded) return null;
  if (isForAnotherGateway()) return credential.current();
  try {
    return await desktopBridge.getAuthToken();
  } catch (error) {
    logHttpError('getAuthToken', error);
    return credential.current();
  }
}

/** After a sign-in, which has put another token in its place. */
export function readNewToken(): Promise<string | null> {
  isDiscarded = false;
  rememberGateway();
  return readStoredToken();
}

function rememberGateway() {
  localStorage.removeItem(ENVIRONMENT_KEY); // a full storage must not keep anyone from signing in
  try {
    localStorage.setItem(ENVIRONMENT_KEY, getEnvironment());
  } catch (error) {
    logHttpError('rememberGateway', error);
  }
}

/** Returns whether it is gone. The token of another gateway is another window's. */
export async function deleteStoredToken(): Promise<boolean> {
  if (isForAnotherGateway()) return true;
  isDiscarded = true;
  try {
    await desktopBridge.deleteAuthToken();
    isDiscarded = false;
    return true;
  } catch (error) {
    logHttpError('deleteAuthToken', error);
    return false;
  }
}
