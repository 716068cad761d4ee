import { getReachableEnvironments, httpURL, type ServerEnvironment, wsBaseURL } from '@vorn/gateway-api/environments';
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

/** Whether a link may be opened in the user's browser. Pages can show links from any source. */
export function isAllowedExternalUrl(input: string): boolean {
  return URL.canParse(input) && ['http:', 'https:'].includes(new URL(input).protocol);
}

/** Matches what can make the browser draw something many times, or compute each pixel anew. */
const REPEATING_RE =
  /<!ENTITY|&#|\\|<pattern|<marker|<fe|<foreignObject|data:(?:image\/svg|\s*text)|blur\(|attributeName/i;
/** Matches a reference in a style sheet, which can be that of any number of elements, and what could hide one. */
const SHEET_REFERENCE_RE = /[{}][^<{}]*url\(\s*["']?\s*#|<!\[CDATA\[(?:[^<\]]|\](?!\]>))*</i;
/** So few references can't multiply what a small drawing contains to more than the browser draws in a moment. */
const MAX_REFERENCES = 12;
const MAX_DRAWING_CHARS = 50_000;

/**
 * Whether pages may show an SVG of another site, such as the badges in texts on GitHub. Anybody may have made it, and a
 * few bytes can freeze the window.
 */
export function isPlainDrawing(svg: string): boolean {
  const references = svg.match(/url\(|href\s*=/gi)?.length ?? 0;
  return (
    svg.length <= MAX_DRAWING_CHARS &&
    references <= MAX_REFERENCES &&
    !REPEATING_RE.test(svg) &&
    !SHEET_REFERENCE_RE.test(svg)
  );
}

/** Allows the microphone, for dictation, but not the camera or the screen. */
export function decidePermission(name: string): boolean {
  return name !== 'camera' && name !== 'display-capture';
}
