import { getReachableEnvironments, httpURL, type ServerEnvironment, wsBaseURL } from '@vorn/gateway-api/environments';
import { UI_ORIGIN } from '@vorn/shared/local-images';

export interface ContentSecurityPolicyOptions {
  reachableEnvironments?: ServerEnvironment[];
  /** The origin of the development server, when the page comes from it. */
  devOrigin: string | null;
}

/** The pages' only policy: they talk to the gateways, and show pictures of these and a few other hosts. */
export function buildContentSecurityPolicy({
  reachableEnvironments = getReachableEnvironments(),
  devOrigin,
}: ContentSecurityPolicyOptions): string {
  const httpOrigins = reachableEnvironments.map(httpURL);
  const wsOrigins = reachableEnvironments.map(wsBaseURL);
  const whenDeveloping = (...sources: string[]) => (devOrigin === null ? [] : sources);
  const directives = {
    'default-src': ["'self'"],
    // WebAssembly renders the thumbnails of PDF files.
    'script-src': ["'self'", "'wasm-unsafe-eval'", ...whenDeveloping("'unsafe-inline'", "'unsafe-eval'")],
    'style-src': ["'self'", "'unsafe-inline'"],
    // Local images are served by the private origin, which is another one than a development server's.
    'img-src': ["'self'", 'data:', 'file:', 'blob:', __IMAGE_HOSTS__, ...httpOrigins, ...whenDeveloping(UI_ORIGIN)],
    'font-src': ["'self'", 'data:'],
    'connect-src': [
      "'self'",
      'file:',
      'blob:',
      ...httpOrigins,
      ...wsOrigins,
      ...(devOrigin === null ? [] : [devOrigin, devOrigin.replace(/^http/, 'ws')]),
    ],
    'object-src': ["'none'"],
    'base-uri': ["'none'"],
    'frame-ancestors': ["'none'"],
    'form-action': ["'none'"],
  };
  return Object.entries(directives)
    .map(([name, sources]) => [name, ...sources].join(' '))
    .join('; ');
}

/** Whether an address may go to the user's browser: what a page shows may come from anywhere. */
export function isAllowedExternalUrl(input: string): boolean {
  return URL.canParse(input) && ['http:', 'https:'].includes(new URL(input).protocol);
}

/** Dictation needs the microphone; nothing needs the camera or the screen. */
export function decidePermission(name: string): boolean {
  return name !== 'camera' && name !== 'display-capture';
}
