/*
 * Turns the results of GitHub tool calls into pull requests, and decides which calls get a card. A
 * record first has to pass a strict schema for the fields a pull request can't do without; a
 * lenient one then reads the rest, where a bad value costs no more than itself. Lists go through a
 * shorter schema of their own, and several answers are merged into one list. Both detectors use
 * the same parsers as the cards' data, so a finished call whose answer can't be read gets no card.
 */
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isToolError } from '@vorn/client-core/feed/tool-call-state';
import { z } from '@vorn/gateway-api/z';
import {
  listOf,
  numberOrNull,
  readOutsideRecord,
  shortText,
  shortTextOrNull,
  text,
  textOrNull,
  texts,
} from '../../references/outside-record';
import { normalize, type PullRequest } from '../../references/pull-request';
import { callArgs, callToolName, mcpStructured } from '../../tools/connector-calls';
import { makeCardDetector } from '../card-detector';
import { dedupeById } from '../dedupe-by-id';
import { oncePerCall } from '../once-per-call';
import { hasMcpReportedError, mcpReportedError } from '../reported-error';

/**
 * Nothing here has a fallback: one missing or mistyped field rejects the record.
 */
const RequiredSchema = z.object({
  number: z.number(),
  title: z.string(),
  html_url: z.string(),
  state: z.string(),
  merged: z.boolean(),
});

/**
 * The fallback comes before the transform, so a side that is missing or no object ends as null: {
 * ref: 'tides' } gives 'tides', but 'main' gives null.
 */
const BranchSchema = z
  .object({ ref: shortTextOrNull })
  .nullable()
  .catch(null)
  .transform((side) => side?.ref ?? null);

const CommentSchema = z.object({
  author: shortTextOrNull,
  avatarUrl: textOrNull,
  body: text,
  createdAt: textOrNull,
  url: textOrNull,
});

const ReviewSchema = z.object({ author: shortTextOrNull, avatarUrl: textOrNull, state: text, submittedAt: textOrNull });

/**
 * Only `total` is required. Without it, the whole object fails and MoreSchema puts null in its
 * place; a missing `success` or `pending` counts as 0.
 */
const CheckRunsSchema = z.object({
  total: z.number(),
  success: z.number().catch(0),
  pending: z.number().catch(0),
  failures: listOf(z.unknown()),
});

/**
 * The cut is made before the rows are parsed: of 250 rows, the first 150 are never looked at.
 */
const HUNK_ROWS = 100;
const HunkRowSchema = z.object({ sign: z.enum(['+', '-', ' ']).catch(' '), n: numberOrNull, text: shortText });

const ReviewThreadSchema = z.object({
  path: shortTextOrNull,
  line: numberOrNull,
  isResolved: z.boolean().catch(false),
  isOutdated: z.boolean().catch(false),
  /** The lines that the thread is about are the last ones. In a new file, hundreds may stand before them. */
  hunk: z.preprocess((rows) => (Array.isArray(rows) ? rows.slice(-HUNK_ROWS) : rows), listOf(HunkRowSchema)),
  comments: listOf(CommentSchema),
});
export type ReviewThread = z.infer<typeof ReviewThreadSchema>;

const CommitSchema = z.object({
  sha: shortText,
  message: shortText,
  author: shortTextOrNull,
  date: textOrNull,
  url: textOrNull,
});

/**
 * Each field falls back by itself, to null or an empty list, so an odd record still gives a usable
 * pull request.
 */
const MoreSchema = z.object({
  mergeable_state: textOrNull,
  requested_reviewers: texts,
  base: BranchSchema,
  head: BranchSchema,
  commits: numberOrNull,
  additions: numberOrNull,
  deletions: numberOrNull,
  changed_files: numberOrNull,
  created_at: textOrNull,
  merged_by: shortTextOrNull,
  // Only the side panel asks for these.
  recentComments: listOf(CommentSchema),
  reviews: listOf(ReviewSchema),
  checkRuns: CheckRunsSchema.nullable().catch(null),
  reviewThreads: listOf(ReviewThreadSchema),
  recentCommits: listOf(CommitSchema),
});

export type PRDetail = NonNullable<ReturnType<typeof asPRDetail>>;

/** Returns all that is known of a pull request; null for a record of anything else. */
export function asPRDetail(record: unknown) {
  // Only the verdict is used. The parsed copy would lack the fields that RequiredSchema doesn't
  // name, so the record itself is read again below.
  if (!RequiredSchema.safeParse(record).success) return null;
  // These are taken out by name so that `more` doesn't carry them along under their original
  // spelling.
  const {
    mergeable_state: mergeableState,
    requested_reviewers: reviewers,
    changed_files: changedFiles,
    created_at: createdAt,
    merged_by: mergedBy,
    ...more
  } = readOutsideRecord(MoreSchema, record);
  const pr = normalize(record);
  // A closed or merged pull request may still say "queued", so the state is checked as well.
  const queued = pr.state === 'open' && !pr.merged && mergeableState === 'queued';
  return { ...pr, ...more, queued, mergeableState, reviewers, changedFiles, createdAt, mergedBy };
}

/**
 * A call can fail outright, or end normally with a result that reports an error; code that asks
 * only isToolError misses the second kind.
 */
export const hasFailed = (call: ToolCallInfo) => isToolError(call) || hasMcpReportedError(call);

// Lists and searches

const LIST_TOOL = 'mcp_github_list_pull_requests';
export const SEARCH_TOOL = 'mcp_github_search_pull_requests';

/**
 * Loose objects keep the fields that aren't named here, so normalize gets to see them. One bad
 * entry fails the whole list.
 */
const PRListSchema = z.object({
  items: z.array(z.looseObject({ number: z.number(), title: z.string(), html_url: z.string() })),
});

/** Null when the result is no list of pull requests. */
const parsePRList = oncePerCall((call): PullRequest[] | null => {
  const list = PRListSchema.safeParse(mcpStructured(call));
  return list.success ? list.data.items.map(normalize) : null;
});

export const isGitHubListPRsCall = makeCardDetector(
  new Set([LIST_TOOL, SEARCH_TOOL]),
  parsePRList,
  hasMcpReportedError,
);

/**
 * Calls without a readable list add nothing. Answers with 1 and with 2, 1 give 1, 2: the order is
 * that of first appearance.
 */
export const listedPRs = (calls: readonly ToolCallInfo[]) =>
  dedupeById(calls.flatMap((call) => parsePRList(call) ?? []));

/** What GitHub says of calls that have all failed. */
export const prListError = (calls: readonly ToolCallInfo[]) =>
  calls.every(hasFailed) ? (calls.map(mcpReportedError).find((error) => error !== null) ?? null) : null;

// One pull request

/** The tool also reads a pull request's files, reviews and more. */
const isPRDetailTool = (call: ToolCallInfo) =>
  callToolName(call) === 'mcp_github_pull_request_read' && (callArgs(call).method ?? 'get') === 'get';

/** Null when the result is no pull request. */
export const parsePRDetail = oncePerCall((call) => asPRDetail(mcpStructured(call)));

/**
 * The tool's name isn't enough here, so a function that also looks at `method` takes the place of
 * a set of names.
 */
export const isGitHubGetPRCall = makeCardDetector(isPRDetailTool, parsePRDetail, hasMcpReportedError);
