import { lineEndingObstacle } from '@vorn/client-core/text/line-endings';
import type { FsReadResult } from '@vorn/toolbox-protocol/operations/fs-read';

export type EditObstacle = 'too-long' | 'not-utf8' | 'bare-cr' | 'mixed';

/** A field with more would hold the window up. */
export const EDITABLE_MAX_CHARS = 250_000;

/** Why a text must not be saved back: the file would lose what the text does not show. Null when it may be. */
export function editObstacle(text: Extract<FsReadResult, { variant: 'text' }>): EditObstacle | null {
  const isPart = text.nextByteOffset !== null || text.byteCappedAt !== null || text.lineTruncated;
  if (isPart || text.content.length > EDITABLE_MAX_CHARS) return 'too-long';
  // What stands for bytes that are no characters. The rare file that really holds this sign is not edited either.
  if (text.content.includes('\ufffd')) return 'not-utf8';
  return lineEndingObstacle(text.content);
}
