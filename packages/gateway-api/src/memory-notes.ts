import { encodeSegment } from './api-path';
import type { HttpPort } from './http-port';
import { basename } from './paths';
import { trimEnds } from './trim';
import { nullableString, parseEnvelope } from './wire';
import { z } from './z';

/** Something that the agent has written down for later. */
export const MemoryNoteSchema = z
  .object({
    path: z.string(),
    project_id: nullableString,
    description: nullableString,
    tags: z.array(z.string()),
    cues: z.array(z.string()),
    links: z.array(z.string()),
    content: nullableString,
    created_at: z.string(),
    updated_at: z.string(),
  })
  .transform((wire) => ({
    path: wire.path,
    projectId: wire.project_id,
    description: wire.description,
    tags: wire.tags,
    cues: wire.cues,
    links: wire.links,
    /** The whole text with its front matter; null in lists. */
    content: wire.content,
    createdAt: wire.created_at,
    updatedAt: wire.updated_at,
  }));
export type MemoryNote = z.infer<typeof MemoryNoteSchema>;

/** Encodes a note's path for an address, and keeps the slashes between its folders. */
export function encodeNotePath(path: string) {
  return path.split('/').map(encodeSegment).join('/');
}

async function fetchMemoryNote(http: HttpPort, path: string): Promise<MemoryNote> {
  return parseEnvelope(await http.json('GET', `/api/memory/notes/${encodeNotePath(path)}`), 'note', MemoryNoteSchema);
}

export const memoryNotes = Object.freeze({ MemoryNoteSchema, fetchMemoryNote });

/** The agent's file tools reach its notes as files whose paths begin with this. */
export const MEMORY_VFS_PREFIX = 'memory://';

export function isMemoryVfsPath(path: unknown): path is string {
  return typeof path === 'string' && path.startsWith(MEMORY_VFS_PREFIX);
}

/** The note's path without the prefix. */
export function memoryVfsRelpath(path: string): string {
  return trimEnds(path.slice(MEMORY_VFS_PREFIX.length), '/');
}

export function memoryNoteTitle(path: string): string {
  return basename(path).replace(/\.md$/, '');
}
