import { isOneOf } from './fields';
import type { Request } from './http';

/** The link schemes of a release build and of a development build. A browser is redirected to no other scheme. */
const isScheme = isOneOf('vorn', 'vorn-dev');

/** Returns the link scheme of the application that sent the request. */
export function schemeOf({ headers }: Request): string {
  const scheme = headers['x-vorn-desktop-scheme'];
  return isScheme(scheme) ? scheme : 'vorn';
}

export const isSignInCallback = isOneOf('vorn://callback', 'vorn-dev://callback');
