/*
 * Checks the wording of one-line tool calls and the path helpers for threads, projects and notes.
 * Descriptors are looked up as a row would need them, with the fallback for unknown tools.
 */
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isMemoryVfsPath, memoryNoteTitle, memoryVfsRelpath } from '@vorn/gateway-api/memory-notes';
import { expect, test } from 'vitest';
import { fallbackMinorDescriptor, MINOR_TOOL_DESCRIPTORS } from './minor-tools';
import {
  friendlyThreadLabel,
  isNoProjectScope,
  isThreadScope,
  slugifyProjectName,
  threadVfsProjectSlug,
} from './thread-history-paths';

const describe = (name: string, args: Record<string, unknown>) => {
  // The table is a Map, so a tool named "constructor" finds no inherited member and reaches the
  // fallback.
  const descriptor = MINOR_TOOL_DESCRIPTORS.get(name) ?? fallbackMinorDescriptor(name);
  // A null detail is printed as the word "null", which is how the rows below expect a missing one.
  return `${descriptor.category(false)}: ${descriptor.detail({ name, args } as ToolCallInfo)}`;
};

// Arguments of the wrong type count as missing: an object as path or a number as blob_id gives
// null. Long values are shortened, ids to 8 characters and prompts to 64, each followed by an
// ellipsis.
test.each([
  ['read_file', { file_path: 'a' }, 'Read file: a'],
  ['grep', { pattern: 'x', path: 'src' }, 'Searched: x in src'],
  ['read_file', { path: { toString: 'no function' } }, 'Read file: null'],
  ['grep', { query: 'x', path: '' }, 'Searched: x'],
  ['copy_file', {}, 'Copied file:  → '],
  ['read_blob', { blob_id: '123456789' }, 'Read attachment: 12345678…'],
  ['read_blob', { blob_id: 12345678 }, 'Read attachment: null'],
  ['report_back', { files: ['a'] }, 'Reported findings: 1 file'],
  ['report_back', {}, 'Reported findings: null'],
  ['spawn_agent', { title: '', name: '', prompt: 'x'.repeat(100) }, `Spawned subagent: ${'x'.repeat(64)}…`],
  ['spawn_agent', {}, 'Spawned subagent: Subagent'],
  ['link', { reference: '⟦ ⟧' }, 'Linked: null'],
  ['link', { reference: '⟦web:x⟧' }, 'Linked: web:x'],
  ['connect_integration', { name: 'mail' }, 'Connected plugin: mail'],
  ['web_fetch', { size: 3, url: 'http://x' }, 'Web Fetch: http://x'],
  ['mcp.get-page', {}, 'Mcp.Get-Page: null'],
  ['constructor', {}, 'Constructor: null'],
])('%s %j reads "%s"', (name, args, expected) => expect(describe(name, args)).toBe(expected));

// Empty segments are dropped, so "projects//web/" still names the project web. The placeholder
// no_project serves as a label but yields no slug.
test.each([
  ['threads://', 'all threads', null, false],
  ['threads://other/x', 'all threads', null, false],
  ['threads://projects//web/', 'web', 'web', false],
  ['threads://projects/web/t1/log', 't1', 'web', true],
  ['threads://projects/no_project', 'no_project', null, false],
])('%s is about %s', (path, label, project, isInThread) => {
  expect([friendlyThreadLabel(path), threadVfsProjectSlug(path), isThreadScope(path)]).toEqual([
    label,
    project,
    isInThread,
  ]);
  expect(isNoProjectScope(path)).toBe(path.endsWith('no_project'));
});

test('names of projects become slugs', () => {
  // The apostrophe vanishes first, otherwise "ann-s" would result. Each run of other characters
  // becomes one hyphen, and the last one, from the exclamation mark, is trimmed.
  expect(slugifyProjectName("Ann's  web -- site!")).toBe('anns-web-site');
});

test('notes have paths of their own', () => {
  expect(['memory://a', 'Memory://a', 3, null].map(isMemoryVfsPath)).toEqual([true, false, false, false]);
  expect(memoryVfsRelpath('memory:///notes/plan.md/')).toBe('notes/plan.md');
  // The ending is removed only in lower case.
  expect([memoryNoteTitle('notes/plan.md'), memoryNoteTitle('PLAN.MD')]).toEqual(['plan', 'PLAN.MD']);
});
