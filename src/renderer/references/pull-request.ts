import { z } from '@vorn/gateway-api/z';
import {
  numberOrNull,
  proseOrNull,
  readOutsideRecord,
  shortText,
  shortTextOrNull,
  text,
  textOrNull,
} from './outside-record';
import { decodeEntities } from './pull-request-text';

export type PRStateKind = 'open' | 'draft' | 'closed' | 'merged' | 'queued';

const CISummarySchema = z.object({
  state: z.enum(['passing', 'pending', 'failing']),
  total: z.number().catch(0),
  passed: z.number().catch(0),
  failed: z.number().catch(0),
  pending: z.number().catch(0),
});
/** What became of a pull request's checks. */
export type CISummary = z.infer<typeof CISummarySchema>;

/** As GitHub and its connector tell of a pull request. */
const PullRequestRecordSchema = z.object({
  number: numberOrNull,
  title: shortText,
  html_url: text,
  state: text,
  draft: z.boolean().catch(false),
  merged: z.boolean().nullable().catch(null),
  merged_at: textOrNull,
  closed_at: textOrNull,
  created_at: textOrNull,
  user: z.object({ login: shortTextOrNull }).nullable().catch(null),
  comments: numberOrNull,
  ci: CISummarySchema.nullable().catch(null),
  body: proseOrNull,
  cite_key: textOrNull,
  /** In search results, the time of the merge stands here. */
  pull_request: z.object({ merged_at: textOrNull }).nullable().catch(null),
});

/** A pull request as chips and rows show it. */
export interface PullRequest {
  /** Tells the entries of a list apart. */
  id: string;
  citeKey: string | null;
  number: number | null;
  title: string;
  state: string;
  draft: boolean;
  merged: boolean;
  /** It waits for its turn to be merged. */
  queued: boolean;
  url: string;
  author: string | null;
  comments: number | null;
  ci: CISummary | null;
  body: string | null;
  /** The last of what happened to it. */
  activity: { verb: 'merged' | 'closed' | 'opened'; at: string | null };
}

export function normalize(record: unknown): PullRequest {
  const raw = readOutsideRecord(PullRequestRecordSchema, record);
  const { number, state, draft, comments, ci, body, html_url: url, cite_key: citeKey } = raw;
  const mergedAt = raw.merged_at ?? raw.pull_request?.merged_at ?? null;
  const merged = raw.merged ?? mergedAt !== null;
  return {
    id: url || citeKey || String(number ?? ''),
    citeKey,
    number,
    title: decodeEntities(raw.title),
    state,
    draft,
    merged,
    queued: false,
    url,
    author: raw.user?.login || null,
    comments,
    ci,
    body,
    activity: merged
      ? { verb: 'merged', at: mergedAt ?? raw.closed_at }
      : state === 'closed'
        ? { verb: 'closed', at: raw.closed_at }
        : { verb: 'opened', at: raw.created_at },
  };
}

export const prLabel = ({ number }: PullRequest) => (number === null ? 'Pull request' : `#${number}`);

export function prStateKind({
  state,
  merged,
  draft,
  queued,
}: Pick<PullRequest, 'state' | 'merged' | 'draft' | 'queued'>): PRStateKind {
  if (queued) return 'queued';
  if (merged) return 'merged';
  if (state === 'closed') return 'closed';
  return draft ? 'draft' : 'open';
}
