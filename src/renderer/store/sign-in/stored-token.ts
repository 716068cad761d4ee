import { logHttpError } from '../gateway/log-http-error';
import { credential } from '../gateway/session-credential';

// All windows share the stored token. This one makes it its credential once it knows whose it is.

/** The token was to be deleted: this window does not take it up again, be it still there. */
let isDiscarded = false;

/** Gives the window's own token when the stored one cannot be read. */
export async function readStoredToken(): Promise<string | null> {
  if (isDiscarded) return null;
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
  return readStoredToken();
}

/** Answers whether it is gone. */
export async function deleteStoredToken(): Promise<boolean> {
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
