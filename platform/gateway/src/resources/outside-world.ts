/*
 * Holds a fixed collection of pull requests, an issue and a web page, which stands in for what
 * outside services would return. Each item keeps its main data apart from its facets, so that a
 * citation stays small and details are added on request. `cite` turns an item into the cited form
 * without facets, and the code that resolves references adds the requested ones back by name.
 * Lookups go by `key`, either through `outsideItem` or by searching the list itself.
 */
import type { JsonObject } from '../server/fields';

/** A thing in an outside service, in the form that the service returns it. */
export interface OutsideItem {
  /**
   * Decides which connection a user needs before the item can be looked up: pull requests need
   * github, issues need linear, and web pages need none. That table is a `Record` over this union,
   * so a new kind doesn't compile until it has an entry there. The kind is also the prefix in
   * tokens of the form kind:key.
   */
  kind: 'linear' | 'github_pr' | 'url';
  /**
   * Becomes the `id` of a citation. A token finds the item by the bare key or with the kind before
   * it, so MAP-17 and linear:MAP-17 both match. Keys must be unique in the list, since lookups
   * stop at the first match.
   */
  key: string;
  /**
   * The shape depends on `kind`, and the type doesn't check it. Pull requests use names like
   * `html_url` and `created_at`, the issue uses `createdAt` and `statusType`, and the web page has
   * little more than a `snippet`. `cite` passes the object on as it is, so a renamed field reaches
   * clients under its new name.
   */
  data: JsonObject;
  /** Details that are only returned on request. */
  facets: Readonly<Record<string, JsonObject>>;
}

/** Returns an item in the form in which texts cite it. */
export const cite = ({ kind, key, data }: OutsideItem) => ({ kind, id: key, data });

/**
 * The base of the links in the first pull request. Its comments, review and review threads add a
 * fragment, while its checks and commits add a path.
 */
const PULL_REQUEST = 'https://example.com/trail-map/pull/42';
/**
 * The author of the first pull request and the reviewer of the second. Review threads don't use
 * this object but repeat the login as plain text, so a changed login must be changed there too.
 */
const robin = { login: 'robin-maas', avatar_url: null };
/**
 * The counterpart: the reviewer of the first pull request and the author of the second. The login
 * also stands as plain text in `requested_reviewers` and in a review thread. Commits name their
 * authors in yet another form, with a full name and a date.
 */
const noor = { login: 'noor-haddad', avatar_url: null };

/**
 * The base of the links in the second pull request, which covers the cases that the first one
 * lacks: a failed and a skipped check, requested changes, an outdated thread that isn't resolved,
 * and a comment whose user, date and link are all null.
 */
const OPENING_DAYS = 'https://example.com/trail-map/pull/47';
/** A mix of HTML, markdown and code, as in real pull requests. */
const openingDaysText = `<h2>Why</h2>
<p>The list of opening days ends in <b>December</b>. The huts keep one that does not: <https://example.com/huts></p>

<details><summary>How it is drawn</summary>

\`<hut open>\` comes from a \`Map<string, Hut>\`, so Map<string, Hut> is all that the map has to know.

\`\`\`html
<ul><li>South hut</li></ul>
\`\`\`
</details>

See [the table](/example/trail-map/wiki/huts), which is <a href="https://example.com/huts/table">here</a>, too.`;

/**
 * The list is shared by all users, and what differs between them is which kinds they may look up.
 * The names of the facets are what a client passes in `include`, and a name that an item lacks is
 * left out without an error. Some values depend on each other: `comments` and `commits` in the
 * data equal the number of entries in those facets, such as 1 and 2 for the first pull request.
 * The figures 2,314, 61 and 4.8 s in its body return in the speed report.
 */
export const outsideItems: readonly OutsideItem[] = [
  {
    kind: 'github_pr',
    key: 'example/trail-map#42',
    data: {
      number: 42,
      title: 'Draw only the trails in view',
      html_url: PULL_REQUEST,
      state: 'open',
      draft: false,
      merged: false,
      mergeable_state: 'clean',
      user: robin,
      requested_reviewers: ['noor-haddad'],
      body: 'The map drew all 2,314 trails, though 61 can be seen. On a phone, the first map now shows after 0.7 s instead of 4.8 s.',
      base: { ref: 'main', repo: { full_name: 'example/trail-map' } },
      head: { ref: 'trails-in-view', repo: { full_name: 'example/trail-map' } },
      comments: 1,
      commits: 2,
      additions: 34,
      deletions: 9,
      changed_files: 3,
      created_at: '2026-11-20T09:12:00.000Z',
    },
    facets: {
      comments: {
        items: [
          {
            user: noor,
            body: 'It feels like another map on my old phone.',
            created_at: '2026-11-20T10:40:00.000Z',
            html_url: `${PULL_REQUEST}#comment-1`,
          },
        ],
      },
      reviews: {
        items: [
          {
            user: noor,
            state: 'APPROVED',
            body: 'Please keep the test for trails that cross the edge.',
            submitted_at: '2026-11-20T11:02:00.000Z',
            html_url: `${PULL_REQUEST}#review-1`,
          },
        ],
      },
      checks: {
        check_runs: [
          { name: 'test', status: 'completed', conclusion: 'success', html_url: `${PULL_REQUEST}/checks/1` },
          { name: 'build', status: 'completed', conclusion: 'success', html_url: `${PULL_REQUEST}/checks/2` },
          { name: 'measure on a phone', status: 'in_progress', conclusion: null, html_url: `${PULL_REQUEST}/checks/3` },
        ],
      },
      threads: {
        review_threads: [
          {
            is_resolved: true,
            is_outdated: false,
            comments: [
              {
                path: 'src/map/draw-trails.ts',
                line: 2,
                author: 'noor-haddad',
                body: 'What about a trail that is only partly in view?',
                created_at: '2026-11-20T10:55:00.000Z',
                html_url: `${PULL_REQUEST}#thread-1`,
              },
              {
                path: 'src/map/draw-trails.ts',
                line: 2,
                author: 'robin-maas',
                body: 'It is drawn: its bounds touch the view.',
                created_at: '2026-11-20T10:58:00.000Z',
                html_url: `${PULL_REQUEST}#thread-1-2`,
              },
            ],
          },
        ],
      },
      commits: {
        items: [
          {
            sha: '7c1f0a9be3d24c5f8a6b7e1d2c3f4a5b6c7d8e9f',
            message: 'Skip trails outside the view',
            author: { name: 'Robin Maas', date: '2026-11-20T09:05:00.000Z' },
            html_url: `${PULL_REQUEST}/commits/1`,
          },
          {
            sha: '2e8b4d61f0a97c3e5d1b8f6a4c2e0d9b7f5a3c1e',
            message: 'Test a trail that crosses the edge',
            author: { name: 'Robin Maas', date: '2026-11-20T09:10:00.000Z' },
            html_url: `${PULL_REQUEST}/commits/2`,
          },
        ],
      },
    },
  },
  {
    kind: 'linear',
    key: 'MAP-17',
    data: {
      id: 'MAP-17',
      title: 'Show which trails close in autumn',
      url: 'https://example.com/issues/MAP-17',
      status: 'In Progress',
      statusType: 'started',
      priority: { value: 2, name: 'High' },
      assignee: 'Noor Haddad',
      labels: ['Map', 'Autumn'],
      description:
        'Hikers turn back at closed huts. The map should say so **before** they set out:\n\n- grey from the first closed day\n- not for the ferry, see <issue id="98" href="https://example.com/issues/MAP-98">MAP-98</issue>',
      createdAt: '2026-11-12T08:00:00.000Z',
      updatedAt: '2026-11-19T15:30:00.000Z',
      createdBy: 'Robin Maas',
      stateHistory: [
        { state: { name: 'Todo', type: 'unstarted' }, startedAt: '2026-11-12T08:00:00.000Z' },
        { state: { name: 'In Progress', type: 'started' }, startedAt: '2026-11-19T15:30:00.000Z' },
      ],
      attachments: [{ id: 'a1', url: 'https://example.com/huts.pdf', title: 'What the huts wrote' }],
    },
    facets: {
      comments: {
        comments: [
          {
            author: { name: 'Noor Haddad' },
            body: 'The huts send me their dates this week.',
            createdAt: '2026-11-19T15:31:00.000Z',
          },
        ],
      },
    },
  },
  {
    kind: 'github_pr',
    key: 'example/trail-map#47',
    data: {
      number: 47,
      title: 'Ask the huts for their opening days',
      html_url: OPENING_DAYS,
      state: 'open',
      draft: false,
      merged: false,
      mergeable_state: 'dirty',
      user: noor,
      requested_reviewers: ['ida-lund'],
      body: openingDaysText,
      base: { ref: 'main', repo: { full_name: 'example/trail-map' } },
      head: { ref: 'opening-days', repo: { full_name: 'example/trail-map' } },
      comments: 2,
      commits: 1,
      additions: 214,
      deletions: 38,
      changed_files: 8,
      created_at: '2026-11-24T16:40:00.000Z',
    },
    facets: {
      comments: {
        items: [
          {
            user: { login: 'hut-bot[bot]', avatar_url: null },
            body: '<p><strong>3 huts</strong> did not answer.<br>I ask again on Sunday.</p><!-- answers: 17 -->',
            created_at: '2026-11-24T16:41:00.000Z',
            html_url: `${OPENING_DAYS}#comment-1`,
          },
          { user: null, body: 'Who reads this on a Sunday?', created_at: null, html_url: null },
        ],
      },
      reviews: {
        items: [
          {
            user: robin,
            state: 'CHANGES_REQUESTED',
            body: 'Not while the huts sleep.',
            submitted_at: '2026-11-25T08:15:00.000Z',
            html_url: `${OPENING_DAYS}#review-1`,
          },
        ],
      },
      checks: {
        check_runs: [
          { name: 'test', status: 'completed', conclusion: 'failure', html_url: `${OPENING_DAYS}/checks/1` },
          { name: 'build', status: 'completed', conclusion: 'success', html_url: `${OPENING_DAYS}/checks/2` },
          { name: 'print', status: 'completed', conclusion: 'skipped', html_url: `${OPENING_DAYS}/checks/3` },
        ],
      },
      threads: {
        review_threads: [
          {
            is_resolved: false,
            is_outdated: true,
            comments: [
              {
                path: 'src/huts/ask.ts',
                line: 12,
                author: 'robin-maas',
                body: 'This asks each hut each second.',
                created_at: '2026-11-25T08:12:00.000Z',
                html_url: `${OPENING_DAYS}#thread-1`,
              },
            ],
          },
        ],
      },
      commits: {
        items: [
          {
            sha: 'b01dfacedeadc0de5eaf00dcafe1234567890abc',
            message: 'Ask the huts\n\nOnce a day should do.',
            author: { name: 'Noor Haddad', date: '2026-11-24T16:35:00.000Z' },
            html_url: `${OPENING_DAYS}/commits/1`,
          },
        ],
      },
    },
  },
  {
    kind: 'url',
    key: 'https://example.com/trail-map/speed',
    data: {
      title: 'Speed report',
      url: 'https://example.com/trail-map/speed',
      snippet: 'First map on a phone: 4.8 s. Trails drawn: 2,314. Trails in view: 61.',
    },
    facets: {},
  },
];

/**
 * Finds an item for code that knows its key and counts on it being there. Unlike `itemsFor`, it
 * doesn't ask whether the user has connected the service, and it takes the bare key alone: MAP-17
 * is found, but linear:MAP-17 throws.
 */
export function outsideItem(key: string): OutsideItem {
  const item = outsideItems.find((one) => one.key === key);
  // A plain `Error` instead of an undefined result lets callers use the item without a check of
  // their own.
  if (!item) throw new Error(`Nothing outside is called "${key}".`);
  return item;
}
