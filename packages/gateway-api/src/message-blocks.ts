import { BlobRefWireSchema } from './blobs';
import { z } from './z';

/** What a user's message carries besides its text. */

export const AttachmentBlockSchema = z.object({
  name: z.string(),
  path: z.string().nullish(),
  text: z.string().nullish(),
});
export type AttachmentBlock = z.infer<typeof AttachmentBlockSchema>;

export const InlineImageBlockSchema = z.object({
  kind: z.literal('inline'),
  source: z.object({ media_type: z.string(), data: z.string() }),
});

export const BlobRefImageBlockSchema = BlobRefWireSchema.extend({ kind: z.literal('blob') });

/** Stored blocks may lack their `kind`. It then follows from their other members. */
export const ImageBlockSchema = z.preprocess(
  (block) => {
    const members = Object(block) as object;
    return { kind: 'blob_id' in members ? 'blob' : 'inline', ...members };
  },
  z.discriminatedUnion('kind', [InlineImageBlockSchema, BlobRefImageBlockSchema]),
);
