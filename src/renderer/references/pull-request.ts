import { decodeEntities } from './html';
import { asNumber, asRecord, asShortText, asText, cutProse } from './outside-record';

export type PRStateKind = 'open' | 'draft' | 'closed' | 'merged' | 'queued';

/** What became of a pull request's checks. */
export interface CISummary {
  state: 'passing' | 'pending' | 'failing';
  total: number;
  passed: number;
  failed: number;
  pending: number;
}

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
  /** Whether it waits in the merge queue. */
  queued: boolean;
  url: string;
  author: string | null;
  comments: number | null;
  ci: CISummary | null;
  body: string | null;
  /** The latest thing that happened to it. */
  activity: { verb: 'merged' | 'closed' | 'opened'; at: string | null };
}

/** Reads what GitHub and its connector tell of a pull request. */
export function normalize(record: unknown): PullRequest {
  const raw = asRecord(record) ?? {};
  const [url, citeKey, state, body] = [raw.html_url, raw.cite_key, raw.state, raw.body].map(asText);
  const number = asNumber(raw.number) ?? null;
  const closedAt = asText(raw.closed_at) ?? null;
  // In search results, the time of the merge stands in `pull_request`.
  const mergedAt = asText(raw.merged_at) ?? asText(asRecord(raw.pull_request)?.merged_at) ?? null;
  const merged = typeof raw.merged === 'boolean' ? raw.merged : mergedAt !== null;
  return {
    id: url || citeKey || String(number ?? ''),
    citeKey: citeKey ?? null,
    number,
    title: decodeEntities(asShortText(raw.title) ?? ''),
    state: state ?? '',
    draft: raw.draft === true,
    merged,
    queued: false,
    url: url ?? '',
    author: asShortText(asRecord(raw.user)?.login) || null,
    comments: asNumber(raw.comments) ?? null,
    ci: readChecks(asRecord(raw.ci)),
    body: body === undefined ? null : cutProse(body),
    activity: merged
      ? { verb: 'merged', at: mergedAt ?? closedAt }
      : state === 'closed'
        ? { verb: 'closed', at: closedAt }
        : { verb: 'opened', at: asText(raw.created_at) ?? null },
  };
}

function readChecks(raw: ReturnType<typeof asRecord>): CISummary | null {
  const state = raw?.state;
  if (state !== 'passing' && state !== 'pending' && state !== 'failing') return null;
  const [total = 0, passed = 0, failed = 0, pending = 0] = [raw?.total, raw?.passed, raw?.failed, raw?.pending].map(
    asNumber,
  );
  return { state, total, passed, failed, pending };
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
