import { z } from '@vorn/gateway-api/z';
import { LinearIssueSchema } from '../../references/linear-issue';
import {
  asRecord,
  listOf,
  numberOrNull,
  prose,
  readOutsideRecord,
  shortText,
  shortTextOrNull,
  text,
  textOrNull,
} from '../../references/outside-record';

const IssueDetailSchema = LinearIssueSchema.extend({
  priority: z.object({ value: numberOrNull, name: shortTextOrNull }).nullable().catch(null),
  /** Markdown. */
  description: prose,
  createdBy: shortTextOrNull,
  /** The states that the issue has been in, from the first to the latest. */
  stateHistory: listOf(
    z.object({ state: z.object({ name: shortText.refine(Boolean), type: textOrNull }), startedAt: textOrNull }),
  ),
  attachments: listOf(z.object({ url: text, title: shortText })),
  recentComments: listOf(
    z.object({ author: shortTextOrNull, body: z.string(), createdAt: textOrNull, url: textOrNull }),
  ),
});
/** An issue as its own card and page show it. */
export type IssueDetail = z.infer<typeof IssueDetailSchema>;

/** Returns null for a record that is no issue. */
export const asLinearIssue = (record: unknown): IssueDetail | null =>
  isIssueRecord(record) ? readOutsideRecord(IssueDetailSchema, record) : null;

export function isIssueRecord(record: unknown): record is { id: string; title: string } {
  const { id, title } = asRecord(record) ?? {};
  return typeof id === 'string' && typeof title === 'string';
}
