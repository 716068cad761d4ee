import { isOneOf } from './fields';
import type { Request } from './http';

/** Links of these open a release build and a development build. A browser is sent to no others. */
const isScheme = isOneOf('vorn', 'vorn-dev');

/** The application says which links are its own. */
export function schemeOf({ headers }: Request): string {
  const scheme = headers['x-vorn-desktop-scheme'];
  return isScheme(scheme) ? scheme : 'vorn';
}

export const isSignInCallback = isOneOf('vorn://callback', 'vorn-dev://callback');
