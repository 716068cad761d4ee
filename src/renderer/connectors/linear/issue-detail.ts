import { z } from '@vorn/gateway-api/z';
import { LinearIssueSchema } from '../../references/linear-issue';
import {
  listOf,
  numberOrNull,
  readOutsideRecord,
  shortText,
  shortTextOrNull,
  text,
  textOrNull,
} from '../../references/outside-record';

const IssueDetailSchema = LinearIssueSchema.extend({
  priority: z.object({ value: numberOrNull, name: shortTextOrNull }).nullable().catch(null),
  /** Markdown. */
  description: text,
  createdBy: shortTextOrNull,
  /** The states that it has been in, the first one first. */
  stateHistory: listOf(z.object({ state: z.object({ name: shortText, type: textOrNull }), startedAt: textOrNull })),
  attachments: listOf(z.object({ url: text, title: shortText })),
  recentComments: listOf(
    z.object({ author: shortTextOrNull, body: z.string(), createdAt: textOrNull, url: textOrNull }),
  ),
});
/** An issue as its own card and page show it. */
export type IssueDetail = z.infer<typeof IssueDetailSchema>;

/** Null for what is no issue. */
export const asLinearIssue = (record: unknown): IssueDetail | null =>
  isIssueRecord(record) ? readOutsideRecord(IssueDetailSchema, record) : null;

export const isIssueRecord = (record: unknown): record is { id: string; title: string } =>
  typeof record === 'object' &&
  record !== null &&
  typeof (record as { id?: unknown }).id === 'string' &&
  typeof (record as { title?: unknown }).title === 'string';
