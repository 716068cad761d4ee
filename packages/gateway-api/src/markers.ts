import { isAbsolutePath } from './paths';

// In its text the agent cites a source as ⟦web:3⟧, points at a file as ⟦file:/src/a.c⟧ and embeds an attachment as
// ⟦blob:…⟧. These are the sources of the expressions that find them; each caller builds its own from them.

const UUID_SOURCE = '[0-9a-fA-F]{8}-[0-9a-fA-F]{4}-[0-9a-fA-F]{4}-[0-9a-fA-F]{4}-[0-9a-fA-F]{12}';

/** "fileref:" is what the markdown view makes of file markers. */
export const CITATION_KEY_SOURCE = String.raw`(?!fileref:|blob:|file:)[^\s⟦⟧]+`;
/** Captures the key. */
export const CITATION_TOKEN_SOURCE = `⟦(${CITATION_KEY_SOURCE})⟧`;
/** Adjacent citations, which are shown as one group. */
export const CITATION_RUN_SOURCE = String.raw`⟦${CITATION_KEY_SOURCE}⟧(?:\s*⟦${CITATION_KEY_SOURCE}⟧)*`;
/** Captures the file reference. */
export const FILE_MARKER_SOURCE = String.raw`⟦file:([^⟧\r\n]+)⟧`;
/** Captures the blob's id. */
export const BLOB_MARKER_SOURCE = `⟦blob:(${UUID_SOURCE})⟧`;

const KIND_PREFIX_RE = /^([a-z][a-z0-9_]{0,31}):(.+)$/;
const DEVICE_PREFIX_RE = /^([A-Za-z0-9_-]+):(.*)$/;

/** What a citation names: a key, mostly with its kind before it. */
export interface RefToken {
  kind: string | null;
  key: string;
}

export function parseRefToken(token: string): RefToken {
  const [, kind, key] = KIND_PREFIX_RE.exec(token) ?? [];
  return kind && key ? { kind, key } : { kind: null, key: token };
}

/** Something that a tool found and that the agent can cite. */
export interface CitableItem {
  kind: string;
  id: string;
  data: unknown;
}

export function resolveToken(registry: ReadonlyMap<string, CitableItem>, token: string): CitableItem | undefined {
  const exact = registry.get(token);
  if (exact) return exact;
  const { kind, key } = parseRefToken(token);
  const item = registry.get(key);
  return kind === null || item?.kind === kind ? item : undefined;
}

interface FileReference {
  /** A device's name; null for this machine. */
  device: string | null;
  path: string;
}

/** Null for a text that names no file: its marker then stays plain text. */
export function parseFileReference(spec: string): FileReference | null {
  const path = spec.trim();
  // Checked first, so that a drive letter is not taken for a device.
  if (isAbsolutePath(path)) return { device: null, path };
  const [, device, rest] = DEVICE_PREFIX_RE.exec(path) ?? [];
  return device && rest && isAbsolutePath(rest) ? { device, path: rest } : null;
}
