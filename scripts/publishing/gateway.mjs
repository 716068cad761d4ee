/** The origin of the application's pages. */
const PAGES = 'https://ui.vorn.invalid';
const PATH = '/api/settings';

/** What the gateway's answers must contain, so that a browser lets pages send their requests and read the answers. */
const NEEDED = {
  OPTIONS: {
    'access-control-allow-origin': [PAGES],
    'access-control-allow-methods': ['patch'],
    'access-control-allow-headers': [
      'authorization',
      'content-type',
      'if-none-match',
      'x-filename',
      'x-vorn-client-version',
      'x-vorn-desktop-scheme',
    ],
  },
  GET: {
    'access-control-allow-origin': [PAGES],
    'access-control-expose-headers': ['etag', 'retry-after', 'x-trace-id'],
  },
};

/** Throws if the gateway keeps the application's pages out. Nobody could sign in to such a release. */
export async function assertPagesAreLetIn(gateway) {
  const headers = {
    origin: PAGES,
    'access-control-request-method': 'PATCH',
    'access-control-request-headers': NEEDED.OPTIONS['access-control-allow-headers'].join(),
  };
  for (const [method, needed] of Object.entries(NEEDED)) {
    const answer = await fetch(gateway + PATH, { method, headers, redirect: 'manual' }).catch((error) => {
      throw new Error(`${gateway} can't be reached: ${error.cause?.message ?? error.message}`);
    });
    const refuse = (why) => {
      throw new Error(`${gateway} keeps the application out: ${method} ${PATH} ${why}. See docs/RELEASING.md.`);
    };
    for (const [name, values] of Object.entries(needed)) {
      const given =
        answer.headers
          .get(name)
          ?.toLowerCase()
          .split(/\s*,\s*/) ?? [];
      const missing = values.filter(
        (value) => !given.includes(value) && (value === 'authorization' || !given.includes('*')),
      );
      if (missing.length > 0) refuse(`is answered without "${name}: ${missing.join(', ')}"`);
    }
    if (method === 'OPTIONS' && !answer.ok) refuse(`is answered with status ${answer.status}`);
  }
}
