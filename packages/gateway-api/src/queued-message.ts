import { AttachmentBlockSchema, ImageBlockSchema } from './message-blocks';
import { nullableString, uuid } from './wire';
import { z } from './z';

/** A message that waits for the agent to finish its turn. */
export const QueuedMessageInfoSchema = z.object({
  id: uuid,
  text: z.string(),
  attachments: z.array(AttachmentBlockSchema).default([]),
  images: z.array(ImageBlockSchema).default([]),
  /** Threads and to-dos attached as context. */
  extra_task_ids: z.array(uuid).default([]),
  extra_todo_ids: z.array(uuid).default([]),
  /** "steered": handed to the agent's running turn, and no longer to be edited. */
  state: z.enum(['queued', 'steered']).catch('queued'),
  steered_at: nullableString,
  sort_key: z.number().default(0),
  locked: z.boolean().default(false),
  updated_at: nullableString,
});
export type QueuedMessageInfo = z.infer<typeof QueuedMessageInfoSchema>;
