import type { ResolvedReference } from '@vorn/gateway-api/references';
import { z } from '@vorn/gateway-api/z';
import { asList, asRecord, listOf, numberOrNull, textOrNull } from '../references/outside-record';

// Facets are what services tell of an issue or a pull request only when asked: comments, reviews, checks, commits. Each
// is added to the reference's record under the field that its page reads.

export type ReferenceData = Readonly<Record<string, unknown>>;

const MAX_ENTRIES = 15;
const MAX_THREADS = 10;
const MAX_THREAD_COMMENTS = 5;
const MAX_FAILURES = 10;
const SHORT_SHA_CHARS = 7;

/** Makes a function that reads the last entries of the list with this name, or null if there is no such list. */
function lastOf<T extends z.ZodType>(name: string, entry: T, max = MAX_ENTRIES) {
  const list = listOf(entry);
  return (data: unknown): z.output<T>[] | null => {
    const entries = asList(asRecord(data)?.[name]);
    return entries ? list.parse(entries).slice(-max) : null;
  };
}

const linearComments = lastOf(
  'comments',
  z
    .object({ body: z.string(), createdAt: textOrNull, author: z.object({ name: textOrNull }).nullable().catch(null) })
    .transform(({ author, ...comment }) => ({ ...comment, author: author?.name ?? null, url: null })),
);

const GitHubUserSchema = z.object({ login: textOrNull, avatar_url: textOrNull }).nullable().catch(null);
const personOf = (user: z.infer<typeof GitHubUserSchema>) => ({
  author: user?.login ?? null,
  avatarUrl: user?.avatar_url ?? null,
});

const prComments = lastOf(
  'items',
  z
    .object({ user: GitHubUserSchema, body: z.string(), created_at: textOrNull, html_url: textOrNull })
    .transform(({ user, body, created_at, html_url }) => ({
      ...personOf(user),
      body,
      createdAt: created_at,
      url: html_url,
    })),
);

const prReviews = lastOf(
  'items',
  z
    .object({
      user: GitHubUserSchema,
      state: z.string().min(1),
      body: textOrNull,
      submitted_at: textOrNull,
      html_url: textOrNull,
    })
    .transform(({ user, state, body, submitted_at, html_url }) => ({
      ...personOf(user),
      state: state.toLowerCase(),
      body,
      submittedAt: submitted_at,
      url: html_url,
    })),
);

const prCommits = lastOf(
  'items',
  z
    .object({
      sha: z.string().min(1),
      message: textOrNull,
      author: z.object({ name: textOrNull, date: textOrNull }).nullable().catch(null),
      html_url: textOrNull,
    })
    .transform(({ sha, message, author, html_url }) => ({
      sha: sha.slice(0, SHORT_SHA_CHARS),
      message: message?.split('\n', 1)[0] ?? '',
      author: author?.name ?? null,
      date: author?.date ?? null,
      url: html_url,
    })),
);

const ThreadCommentsSchema = listOf(
  z
    .object({
      path: textOrNull,
      line: numberOrNull,
      author: textOrNull,
      body: z.string(),
      created_at: textOrNull,
      html_url: textOrNull,
    })
    .transform(({ created_at, html_url, ...comment }) => ({ ...comment, createdAt: created_at, url: html_url })),
);

const prReviewThreads = lastOf(
  'review_threads',
  z
    .object({
      is_resolved: z.boolean().catch(false),
      is_outdated: z.boolean().catch(false),
      comments: ThreadCommentsSchema.refine(({ length }) => length > 0),
    })
    .transform(({ is_resolved, is_outdated, comments }) => ({
      path: comments[0]?.path ?? null,
      line: comments[0]?.line ?? null,
      isResolved: is_resolved,
      isOutdated: is_outdated,
      comments: comments
        .slice(-MAX_THREAD_COMMENTS)
        .map(({ author, body, createdAt, url }) => ({ author, body, createdAt, url })),
    })),
  MAX_THREADS,
);

const checkRuns = lastOf(
  'check_runs',
  z
    .object({ name: textOrNull, status: textOrNull, conclusion: textOrNull, html_url: textOrNull })
    .transform(({ name, status, conclusion, html_url }) => ({
      outcome: status === 'completed' ? outcomeOf(conclusion) : 'pending',
      failure: { name, url: html_url },
    })),
  Number.POSITIVE_INFINITY,
);

function outcomeOf(conclusion: string | null) {
  if (conclusion === 'success') return conclusion;
  return conclusion === 'skipped' || conclusion === 'neutral' ? 'skipped' : 'failed';
}

function prCheckRuns(data: unknown) {
  const runs = checkRuns(data);
  if (!runs?.length) return null;
  const those = (wanted: string) => runs.filter(({ outcome }) => outcome === wanted);
  return {
    total: runs.length,
    success: those('success').length,
    skipped: those('skipped').length,
    pending: those('pending').length,
    failures: those('failed')
      .slice(0, MAX_FAILURES)
      .map(({ failure }) => failure),
  };
}

type FacetReader = (data: unknown) => unknown;

/** The facets of each kind of reference: the facet's name, the field of the record, and what reads it. */
const FACETS: ReadonlyMap<string, readonly [facet: string, field: string, read: FacetReader][]> = new Map([
  ['linear', [['comments', 'recentComments', linearComments]]],
  [
    'github_pr',
    [
      ['comments', 'recentComments', prComments],
      ['reviews', 'reviews', prReviews],
      ['checks', 'checkRuns', prCheckRuns],
      ['threads', 'reviewThreads', prReviewThreads],
      ['commits', 'recentCommits', prCommits],
    ],
  ],
]);

/** Returns the record with its facets. A facet that can't be read leaves its field as it was. */
export function hydrateReferenceData(
  kind: string,
  data: ReferenceData,
  facets: ResolvedReference['facets'],
): ReferenceData {
  const read = (FACETS.get(kind) ?? []).flatMap(([facet, field, read]) => {
    const value = read(facets[facet]?.data);
    return value === null ? [] : [[field, value] as const];
  });
  return read.length > 0 ? { ...data, ...Object.fromEntries(read) } : data;
}
