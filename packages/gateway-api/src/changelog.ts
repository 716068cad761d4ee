import type { HttpPort } from './http-port';
import { nullableString, parseEnvelope } from './wire';
import { z } from './z';

/** What is new in the product. */
export const ChangelogEntrySchema = z
  .object({
    slug: z.string(),
    title: z.string(),
    published_at: z.string(),
    body: z.string(),
    announce: z.boolean().default(false),
    demo: nullableString,
    try_prompt: nullableString,
    min_client_version: nullableString,
    image_path: nullableString,
  })
  .transform((wire) => ({
    slug: wire.slug,
    title: wire.title,
    /** A day, without a time. */
    publishedAt: wire.published_at,
    body: wire.body,
    /** Whether the application announces the entry by itself. */
    announce: wire.announce,
    demo: wire.demo,
    /** A message with which the user can try it out. */
    tryPrompt: wire.try_prompt,
    /** The first version of the client that has what the entry describes. */
    minClientVersion: wire.min_client_version,
    imagePath: wire.image_path,
  }));
export type ChangelogEntry = z.infer<typeof ChangelogEntrySchema>;

async function list(http: HttpPort): Promise<ChangelogEntry[]> {
  return parseEnvelope(await http.json('GET', '/api/changelog'), 'entries', z.array(ChangelogEntrySchema));
}

export const changelog = Object.freeze({ list });
