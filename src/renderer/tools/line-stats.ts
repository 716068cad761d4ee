/*
 * Works out how many lines an edit or a file write adds and removes, using the call's arguments.
 * An edit is compared once per arguments object and then scaled by its replacements on each
 * request. A write counts its content as additions and gives null for deletions, since the
 * arguments don't tell what was there before.
 */
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { changeOf, linesOf } from '../code/changed-lines';
import type { LineStat } from './tool-descriptor';

/** Counted lines by the arguments of their call, which never change. A card asks for them whenever it is drawn. */
const editStats = new WeakMap<ToolCallInfo['args'], LineStat>();

export function editLocStats({ args, resultMetadata }: ToolCallInfo): LineStat | null {
  const { old_string: before, new_string: after } = args;
  if (typeof before !== 'string' || typeof after !== 'string') return null;
  const one = editStats.get(args) ?? countChangedLines(before, after);
  editStats.set(args, one);
  // The cache holds the count for one replacement, so it stays valid when the result comes later.
  // With 2 added, 1 removed and 3 replacements, this gives 6 and 3.
  const times =
    resultMetadata?.type === 'edit_file' && resultMetadata.replacements > 0 ? resultMetadata.replacements : 1;
  return { additions: one.additions * times, deletions: (one.deletions ?? 0) * times };
}

function countChangedLines(before: string, after: string): LineStat {
  const { changes } = changeOf(before, after);
  const count = (kind: 'added' | 'removed') => changes.reduce((lines, change) => lines + change[kind], 0);
  return { additions: count('added'), deletions: count('removed') };
}

export function writeLocStats({ args: { content } }: ToolCallInfo): LineStat | null {
  return typeof content === 'string' ? { additions: linesOf(content).length, deletions: null } : null;
}
