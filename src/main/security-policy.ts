import { getReachableEnvironments, httpURL, type ServerEnvironment, wsBaseURL } from '@vorn/gateway-api/environments';
import { drawingFrameOrigin } from '@vorn/shared/drawing-frames';
import { UI_ORIGIN } from '@vorn/shared/local-images';

export interface ContentSecurityPolicyOptions {
  reachableEnvironments?: ServerEnvironment[];
  /** The origin of the development server, if it serves the page. */
  devOrigin: string | null;
}

/**
 * Returns the content security policy of all pages. They may connect only to the gateways, and show pictures only from
 * these and a few other hosts.
 */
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
    // Local images come from the private origin, which differs from that of a development server.
    'img-src': ["'self'", 'data:', 'file:', 'blob:', __IMAGE_HOSTS__, ...httpOrigins, ...whenDeveloping(UI_ORIGIN)],
    'font-src': ["'self'", 'data:'],
    'frame-src': [drawingFrameOrigin(new URL(devOrigin ?? UI_ORIGIN), '*').replace('drawing-*', '*')],
    'connect-src': [
      "'self'",
      'file:',
      'blob:',
      'data:',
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

/**
 * Returns the policy of the frames in which pages draw what anybody may have made. They read nothing but their own script
 * and what the page gives them.
 */
export function buildDrawingPolicy(pageOrigin: string): string {
  return [
    "default-src 'none'",
    "script-src 'self' 'wasm-unsafe-eval'", // WebAssembly decodes the images of scanned documents
    "worker-src 'self'",
    "connect-src 'self' data:",
    'img-src blob: data:',
    'font-src blob: data:',
    "style-src 'unsafe-inline'",
    `frame-ancestors ${pageOrigin}`,
  ].join('; ');
}

/** Whether a link may be opened in the user's browser. Pages can show links from any source. */
export function isAllowedExternalUrl(input: string): boolean {
  return URL.canParse(input) && ['http:', 'https:'].includes(new URL(input).protocol);
}

/** Allows the microphone, for dictation, but not the camera or the screen. */
export function decidePermission(name: string): boolean {
  return name !== 'camera' && name !== 'display-capture';
}
