import { getEnvironment } from '../gateway/environment';
import { logHttpError } from '../gateway/log-http-error';
import { credential } from '../gateway/session-credential';

// All windows share the stored token. A window uses it only once it knows whose token it is.

/** Names the gateway of the stored token. In a development build, each window may use another gateway. */
const ENVIRONMENT_KEY = 'vorn:sign-in-environment';

function isForAnotherGateway() {
  const environment = localStorage.getItem(ENVIRONMENT_KEY);
  return environment !== null && environment !== getEnvironment();
}

/** Whether this window has tried to delete the token. It then no longer uses it, even if the token is still stored. */
let isDiscarded = false;

/** Returns the stored token, or the window's own if the stored one can't be read or is for another gateway. */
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

/** Returns the token that a sign-in has just stored. */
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

/** Deletes the stored token, unless it is for another gateway, and so another window's. Returns false on failure. */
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
