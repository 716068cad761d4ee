import type { FsReadResult } from '@vorn/toolbox-protocol/file-results';
import { lineEndingObstacle } from './line-endings';

export type EditObstacle = 'cut' | 'not-utf8' | 'bare-cr' | 'mixed';

/** Why a text must not be saved back: the file would lose what the text does not show. Null when it may be. */
export function editObstacle(text: Extract<FsReadResult, { variant: 'text' }>): EditObstacle | null {
  if (text.nextByteOffset !== null || text.byteCappedAt !== null || text.lineTruncated) return 'cut';
  // What stands for bytes that are no characters. The rare file that really holds this sign is not edited either.
  if (text.content.includes('\ufffd')) return 'not-utf8';
  return lineEndingObstacle(text.content);
}
