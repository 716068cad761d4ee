import type { WebSearchHit } from '@vorn/gateway-api/tool-result-metadata';
import { z } from '@vorn/gateway-api/z';
import { readOutsideRecord, text, textOrNull, texts } from '../../references/outside-record';

/** A page of the web that the agent found or read. */
export type WebHit = WebSearchHit;

const WebHitSchema = z.object({
  cite_id: z.string().optional().catch(undefined),
  title: text,
  url: text,
  highlights: texts,
  image: textOrNull,
});

export const readWebHit = (record: unknown): WebHit => readOutsideRecord(WebHitSchema, record);
