import { z } from '@vorn/gateway-api/z';
import { numberOrNull, readOutsideRecord, shortText, shortTextOrNull, text, textOrNull, texts } from './outside-record';

export const LinearIssueSchema = z.object({
  /** The identifier that Linear shows, as "MAP-17". */
  id: shortText,
  title: shortText,
  url: text,
  /** The workflow's own name of the state, and which kind of state it is. */
  status: shortTextOrNull,
  statusType: textOrNull,
  assignee: shortTextOrNull,
  labels: texts,
  priority: z.object({ value: numberOrNull }).nullable().catch(null),
  createdAt: textOrNull,
  updatedAt: textOrNull,
});
export type LinearIssue = z.infer<typeof LinearIssueSchema>;

export const readLinearIssue = (record: unknown) => readOutsideRecord(LinearIssueSchema, record);
