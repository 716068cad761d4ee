/*
 * Serves a fixed list of news to clients, along with a picture for each entry that has colours.
 * The list gives the path of the picture instead of the colours, and the open route finds the
 * entry again by the slug in that path and draws an SVG on each request.
 */
import { html } from '../server/browser-page';
import type { Gateway } from '../server/gateway';
import { GatewayError } from '../server/gateway-error';
import { Reply } from '../server/http';

interface Entry {
  /**
   * Part of the picture's path, and looked up with `find`, so it must be unique: of two equal
   * slugs, only the first would get its picture.
   */
  slug: string;
  title: string;
  /** The day, as YYYY-MM-DD. */
  published_at: string;
  /** In markdown. */
  body: string;
  /** Whether clients show the entry once without being asked. */
  announce?: boolean;
  try_prompt?: string;
  /** The colours of the picture, from the sky downwards. */
  landscape?: readonly string[];
}

/** All entries, the newest first. */
export const entries: readonly Entry[] = [
  {
    slug: 'questions-to-others',
    title: 'Questions that others can answer',
    published_at: '2026-11-18',
    body: 'When somebody else knows the answer, the agent asks them. It arrives in their inbox, and your thread goes on by itself.',
    landscape: ['#bfe3ea', '#7fb7be', '#3f7c85', '#1f4a52'],
  },
  {
    slug: 'goals',
    title: 'Give a thread a goal',
    published_at: '2026-10-07',
    body: `Say what must be true in the end, and the agent works until it is.

- It checks its own work against your conditions.
- A budget keeps it from going on for ever.`,
    announce: true,
    try_prompt: 'Make the start page load in under two seconds, and measure it three times.',
    landscape: ['#f6c48f', '#d9825b', '#8f4f5a', '#43304a'],
  },
  {
    slug: 'queue',
    title: 'Say it while you think of it',
    published_at: '2026-09-02',
    body: 'Messages that you send while the agent works wait in a queue. Put them in order, change them, or hand one over at once.',
  },
];

export function serveChangelog({ http }: Gateway) {
  // The defaults stand before `...entry`, so “goals” keeps its `announce: true` while “queue” gets
  // false. Fields that an entry leaves out arrive as null rather than being absent. “queue” has no
  // colours, so its `image_path` is null too.
  http.on('GET /api/changelog', () => ({
    entries: entries.map(({ landscape, ...entry }) => ({
      announce: false,
      demo: null,
      try_prompt: null,
      min_client_version: null,
      ...entry,
      image_path: landscape ? `/changelog/${entry.slug}.svg` : null,
    })),
  }));

  // Anyone may load the pictures, since pages send no token for them.
  http.onOpen('GET /changelog/{slug}.svg', ({ params }) => {
    const landscape = entries.find(({ slug }) => slug === params.slug)?.landscape;
    // Covers both an unknown slug and an entry without colours.
    if (!landscape) throw new GatewayError(404, 'NOT_FOUND', 'There is no such picture.');
    return new Reply(200, { 'content-type': 'image/svg+xml' }, drawLandscape(landscape));
  });
}

/** Draws hills under a low sun. */
function drawLandscape([sky = '', ...hills]: readonly string[]): string {
  // The first colour is the sky, and each further one is a ridge. Later ridges are painted over
  // earlier ones, so the order of the colours runs from back to front.
  const ridges = hills.map((colour, index) => {
    // Three hills start at heights 170, 225 and 280 in a picture that is 360 high. A fifth would
    // start at 390, below the lower edge.
    const top = 170 + index * 55;
    // The sign alternates so that neighbouring ridges swing in opposite directions. The first,
    // with top 170 and bend 90, has control points at 80 and 260 and ends at 125. The second, with
    // 225 and -60, has them at 285 and 165 and ends at 255.
    const bend = index % 2 === 0 ? 90 : -60;
    return html`<path fill="${colour}" d="M0 ${top} C 240 ${top - bend} 400 ${top + bend} 800 ${top - bend / 2} V 360 H 0 Z"/>`;
  });
  return html`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 800 360">
<rect width="800" height="360" fill="${sky}"/>
<circle cx="560" cy="130" r="46" fill="#fff8e7"/>
${ridges}
</svg>
`.source;
}
