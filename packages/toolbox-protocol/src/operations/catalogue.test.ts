/*
 * Parses sample values with the schemas of the catalogue, to fix what the listed versions take and
 * refuse. Each row picks an operation, a position in its list of versions and the input or result
 * side, and the test compares the outcome with the row's verdict. The sample objects above the
 * table are valid. A refused row built from one changes a single detail, so that the refusal has
 * one cause.
 */
import { expect, test } from 'vitest';
import { catalogue } from './catalogue';

/**
 * Has every field of the text variant of `fs.read`. An empty file fits: `lines` may be 0, while
 * `start_line` begins at 1.
 */
const text = {
  variant: 'text',
  path: '/a',
  content: '',
  lines: 0,
  start_byte: 0,
  line_truncated: false,
  byte_capped_at: null,
  next_byte_offset: null,
  read_token: null,
  start_line: 1,
};
/**
 * 1.76e18 is above Number.MAX_SAFE_INTEGER, about 9.007e15, so a count must not be limited to safe
 * integers.
 */
const listed = {
  path: 'a',
  is_symlink: true,
  file_type: null,
  size_bytes: null,
  mtime_ns: 1.76e18,
};
const listing = (entry: object) => ({ variant: 'entries', entries: [entry], next_cursor: null });
const changed = { path: 'a', binary: false, patch_omitted: false, staged: 'renamed', orig_path: 'b' };
const tree = (entry: object) => ({ variant: 'working_tree', root: '/r', entries: [entry] });

/** `nth` counts the operation's versions from the oldest. */
test.each<[verdict: 'taken' | 'refused', operation: string, nth: number, side: 'input' | 'result', value: object]>([
  ['taken', 'fs.read', 0, 'result', text],
  ['refused', 'fs.read', 0, 'result', { ...text, start_line: 0 }],
  ['refused', 'fs.read', 0, 'result', { ...text, lines: null }],
  ['refused', 'fs.read', 0, 'result', { ...text, encoding: 'utf-8' }],
  ['refused', 'fs.read', 0, 'result', { ...text, variant: 'prose' }],
  ['refused', 'fs.read', 0, 'result', { variant: 'unchanged', path: '/a' }],
  ['refused', 'fs.read', 0, 'result', { variant: 'permission_denied' }],
  ['refused', 'fs.read', 0, 'result', { variant: 'not_found', path: '/a' }],
  ['taken', 'fs.read', 1, 'result', { variant: 'not_found', path: '/a' }],
  ['taken', 'fs.list', 1, 'result', listing(listed)],
  ['refused', 'fs.list', 1, 'result', listing({ ...listed, file_type: 'symlink' })],
  ['refused', 'fs.list', 1, 'result', listing({ ...listed, owner: 'root' })],
  ['taken', 'git.working_tree', 0, 'result', tree(changed)],
  ['refused', 'git.working_tree', 0, 'result', tree({ ...changed, staged: 'moved' })],
  ['refused', 'fs.edit', 0, 'result', { variant: 'multiple_matches', path: '/a', count: 1 }],
  ['taken', 'proc.bash', 1, 'result', { variant: 'cancelled', output: ring({ channel: 'stderr', text: '!' }) }],
  ['refused', 'proc.bash', 1, 'result', { variant: 'cancelled', output: ring({ channel: 'stdin', text: '!' }) }],
  ['taken', 'fs.list', 0, 'input', { path: '.', max_entries: 0 }],
  ['refused', 'fs.list', 1, 'input', { path: '.', max_entries: 0 }],
  ['taken', 'fs.list', 1, 'input', { path: '.', pattern: null }],
  ['refused', 'fs.list', 1, 'input', { path: '.', recursive: null }],
  ['refused', 'fs.search', 0, 'input', { path: '.', pattern: '*' }],
  ['refused', 'git.commit_info', 0, 'input', { path: '.', oids: [] }],
  ['refused', 'proc.bash', 1, 'input', { command: 'ls', timeout_secs: 0 }],
])('%s: %s, version %i, %s %o', (verdict, operation, nth, side, value) => {
  // An unknown operation or position gives undefined, which is neither true nor false, so even a
  // refused row fails then. Position 0 of `fs.read` is the entry marked version 3.
  const read = catalogue.get(operation)?.[nth]?.[side].safeParse(value);
  expect(read?.success).toBe(verdict === 'taken');
});

/**
 * The table above can call this because function declarations are hoisted; a const would not be
 * set yet.
 */
function ring(segment: object) {
  return { segments: [segment], stdout_total_bytes: 0, stderr_total_bytes: 1, truncated: false };
}
