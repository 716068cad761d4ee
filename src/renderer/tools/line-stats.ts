import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { diffLines } from 'diff';
import type { LineStat } from './tool-descriptor';

/** Past this, an edit counts as one that replaces all of its lines. */
const DIFF_MS = 20;

export function lineCount(text: string): number {
  return text === '' ? 0 : ensureNewline(text).split('\n').length - 1;
}

export function ensureNewline(text: string): string {
  return text === '' || text.endsWith('\n') ? text : `${text}\n`;
}

/** Each header asks at every drawing, and the arguments of a call never change. */
const editStats = new WeakMap<ToolCallInfo['args'], LineStat>();

export function editLocStats({ args, resultMetadata }: ToolCallInfo): LineStat | null {
  const { old_string: before, new_string: after } = args;
  if (typeof before !== 'string' || typeof after !== 'string') return null;
  const one = editStats.get(args) ?? countChangedLines(before, after);
  editStats.set(args, one);
  const times =
    resultMetadata?.type === 'edit_file' && resultMetadata.replacements > 0 ? resultMetadata.replacements : 1;
  return { additions: one.additions * times, deletions: (one.deletions ?? 0) * times };
}

function countChangedLines(before: string, after: string): LineStat {
  const changes = diffLines(ensureNewline(before), ensureNewline(after), { timeout: DIFF_MS });
  if (!changes) return { additions: lineCount(after), deletions: lineCount(before) };
  const count = (kind: 'added' | 'removed') =>
    changes.reduce((lines, change) => lines + (change[kind] ? change.count : 0), 0);
  return { additions: count('added'), deletions: count('removed') };
}

export function writeLocStats({ args: { content } }: ToolCallInfo): LineStat | null {
  return typeof content === 'string' ? { additions: lineCount(content), deletions: null } : null;
}
