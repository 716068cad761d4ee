import { z } from '@vorn/gateway-api/z';
import { numberOrNull, readOutsideRecord, text, textOrNull, texts } from './outside-record';

const LinearIssueSchema = z.object({
  /** The identifier that Linear shows, as "MAP-17". */
  id: text,
  title: text,
  url: text,
  /** The workflow's own name of the state, and which kind of state it is. */
  status: textOrNull,
  statusType: textOrNull,
  assignee: textOrNull,
  labels: texts,
  priority: z.object({ value: numberOrNull }).nullable().catch(null),
  createdAt: textOrNull,
  updatedAt: textOrNull,
});
export type LinearIssue = z.infer<typeof LinearIssueSchema>;

export const readLinearIssue = (record: unknown) => readOutsideRecord(LinearIssueSchema, record);
