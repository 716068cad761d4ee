import { uuid } from './wire';
import { z } from './z';

/** The members that say what one request to a model cost. `readCost` converts them. */
export const costMembers = {
  /** The thread that made the request: the one that was asked about, or one of its subagents. */
  thread_id: uuid,
  category: z.string(),
  model_id: z.string(),
  /** A decimal number. */
  dollar_cost: z.string(),
  input_tokens: z.int(),
  output_tokens: z.int(),
  cache_read_tokens: z.int(),
  cache_write_tokens: z.int(),
};
type WireCost = z.infer<z.ZodObject<typeof costMembers>>;

export const readCost = (wire: WireCost) => ({
  threadId: wire.thread_id,
  category: wire.category,
  modelId: wire.model_id,
  dollarCost: wire.dollar_cost,
  inputTokens: wire.input_tokens,
  outputTokens: wire.output_tokens,
  cacheReadTokens: wire.cache_read_tokens,
  cacheWriteTokens: wire.cache_write_tokens,
});
