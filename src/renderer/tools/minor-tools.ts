/*
 * Holds the words for tool calls that show as plain lines: a name, a phrase for while the call
 * runs and after it, and a detail drawn from its arguments. Tables keyed by tool name cover
 * ordinary calls, calls on threads and calls on notes, so one name such as read_file can have
 * three descriptions, and the caller chooses the table. Details are functions that run on the call
 * itself, and they return null when there is nothing to show. A name without an entry can be
 * described from its own letters and argument values.
 */
import { counted } from '@vorn/client-core/text/counted';
import { cutShort } from '@vorn/gateway-api/cut-short';
import { firstText } from './first-text';
import type { MemoryOp, MemoryToolDescriptor, MinorToolDescriptor } from './tool-descriptor';

const BLOB_ID_SHOWN = 8;
const PROMPT_SHOWN = 64;

type Detail = MinorToolDescriptor['detail'];

/**
 * The phrase is chosen when category is called, so one descriptor serves a call both while it runs
 * and afterwards, and several tools can share it.
 */
function minor(
  displayName: string,
  inProgress: string,
  done: string,
  detail: Detail = () => null,
): MinorToolDescriptor {
  return { tier: 'minor', displayName, category: (isRunning) => (isRunning ? inProgress : done), detail };
}

/** Takes the detail from the first of these arguments that is given. */
function argument(...names: string[]): Detail {
  return ({ args }) => {
    // Only null and undefined count as missing. An empty string or a value of another type ends
    // the search, so for argument('slug', 'name') an empty slug gives '' even if a name is there,
    // and an object gives null. The number 0 becomes '0'.
    const value = names.map((name) => args[name]).find((candidate) => candidate !== undefined && candidate !== null);
    return typeof value === 'string' || typeof value === 'number' ? String(value) : null;
  };
}

export const pathDetail = argument('path', 'file_path');
export const listDetail = argument('path', 'directory');

export const searchDetail: Detail = (call) => {
  const pattern = argument('pattern', 'query')(call);
  const path = argument('path')(call);
  return pattern && path ? `${pattern} in ${path}` : pattern;
};

/**
 * Drops the ⟦ and ⟧ around a reference. One that is blank without them counts as no detail.
 */
export const linkDetail: Detail = ({ args: { reference } }) =>
  typeof reference === 'string' ? reference.replace(/[⟦⟧]/g, '').trim() || null : null;

export const spawnAgentTitle: Detail = (call) => {
  // These use || where other details use ??, so that an empty title falls through to the name,
  // then to the start of the prompt, and at last to 'Subagent'. This detail is therefore never
  // null.
  const name = argument('title')(call) || argument('name')(call);
  if (name) return name;
  return cutShort(argument('prompt')(call) || 'Subagent', PROMPT_SHOWN);
};

/**
 * A missing side is left empty and the arrow stays, so this returns text even for a call without
 * arguments.
 */
const copyDetail: Detail = (call) => `${argument('source')(call) ?? ''} → ${argument('destination')(call) ?? ''}`;

const blobDetail: Detail = ({ args: { blob_id: id } }) => {
  return typeof id === 'string' && id !== '' ? cutShort(id, BLOB_ID_SHOWN) : null;
};

/**
 * Anything but a list counts as no files, and then the detail is left out rather than shown as
 * zero.
 */
const reportDetail: Detail = ({ args: { files } }) => {
  const count = Array.isArray(files) ? files.length : 0;
  return count === 0 ? null : counted(count, 'file');
};

const searchDescriptor = minor('Search', 'Searching', 'Searched', searchDetail);

export const MINOR_TOOL_DESCRIPTORS: ReadonlyMap<string, MinorToolDescriptor> = new Map([
  ['spawn_agent', minor('Subagent', 'Spawning subagent', 'Spawned subagent', spawnAgentTitle)],
  ['sleep', minor('Sleep', 'Sleeping', 'Slept')],
  ['read_file', minor('Read File', 'Reading file', 'Read file', pathDetail)],
  ['delete_file', minor('Delete File', 'Deleting file', 'Deleted file', pathDetail)],
  ['copy_file', minor('Copy File', 'Copying file', 'Copied file', copyDetail)],
  ['list_files', minor('List Files', 'Listing files', 'Listed files', listDetail)],
  ['search_files', searchDescriptor],
  ['grep', searchDescriptor],
  ['glob', searchDescriptor],
  ['fast_search', minor('Fast Search', 'Fast searching', 'Fast searched', argument('query'))],
  ['report_back', minor('Report Back', 'Reporting findings', 'Reported findings', reportDetail)],
  ['open', minor('Open', 'Opening', 'Opened', argument('reference'))],
  ['link', minor('Link', 'Linking', 'Linked', linkDetail)],
  ['wait_for_device', minor('Wait for Device', 'Waiting', 'Waited', argument('device'))],
  ['set_workdir', minor('Set Workdir', 'Setting workdir', 'Set workdir', argument('path'))],
  ['find_integration', minor('Find Plugin', 'Finding plugin', 'Found plugin', argument('query'))],
  ['connect_integration', minor('Connect Plugin', 'Connecting plugin', 'Connected plugin', argument('slug', 'name'))],
  ['list_clients', minor('List Devices', 'Listing devices', 'Listed devices')],
  ['list_jobs', minor('List Jobs', 'Listing jobs', 'Listed jobs')],
  ['check_job', minor('Check Job', 'Checking job', 'Checked job', argument('handle'))],
  ['list_triggers', minor('List Timers', 'Listing timers', 'Listed timers')],
  ['list_blobs', minor('List Attachments', 'Listing attachments', 'Listed attachments')],
  ['read_blob', minor('Read Attachment', 'Reading attachment', 'Read attachment', blobDetail)],
  ['copy_blob', minor('Copy Attachment', 'Copying attachment', 'Copied attachment', argument('destination'))],
  ['create_blob', minor('Create Attachment', 'Creating attachment', 'Created attachment', argument('path'))],
  ['message_agent', minor('Message Subagent', 'Messaging subagent', 'Messaged subagent', argument('handle'))],
  ['check_agent', minor('Check Subagent', 'Checking subagent', 'Checked subagent', argument('handle'))],
  ['cancel_agent', minor('Cancel Subagent', 'Cancelling subagent', 'Cancelled subagent', argument('handle'))],
  ['list_threads', minor('List Threads', 'Browsing threads', 'Browsed threads', argument('project'))],
  ['search_threads', minor('Search Threads', 'Searching threads', 'Searched threads', searchDetail)],
  ['read_thread', minor('Read Thread', 'Reading thread', 'Read thread', argument('thread'))],
  ['set_goal', minor('Set Goal', 'Setting goal', 'Set goal', argument('objective'))],
  ['escalate', minor('Escalate', 'Escalating', 'Escalated', argument('reason'))],
  ['submit_result', minor('Submit Result', 'Submitting result', 'Submitted result')],
]);

/**
 * Uses the same words as search_threads above, so a search reads alike whichever tool the agent
 * took.
 */
const searchThreads = minor('Search Threads', 'Searching threads', 'Searched threads', searchDetail);

/** Words for file tools that work on threads. */
export const THREAD_VFS_TOOL_DESCRIPTORS: ReadonlyMap<string, MinorToolDescriptor> = new Map([
  ['read_file', minor('Read Thread', 'Reading thread', 'Read thread', pathDetail)],
  ['glob', searchThreads],
  ['grep', searchThreads],
  ['search_files', searchThreads],
  ['list_files', minor('Browse Threads', 'Browsing threads', 'Browsed threads', listDetail)],
]);

/**
 * The order in each pair matters: memoryCategory takes index 0 while the call runs and index 1
 * after it. The Record type makes the compiler ask for a pair when MemoryOp gains a member.
 */
const memoryPhrases: Record<MemoryOp, [inProgress: string, done: string]> = {
  save: ['Saving to memory', 'Saved to memory'],
  recall: ['Recalling from memory', 'Recalled from memory'],
  forget: ['Forgetting from memory', 'Forgot from memory'],
  list: ['Browsing memory', 'Browsed memory'],
};

export function memoryCategory(op: MemoryOp, inProgress: boolean): string {
  return memoryPhrases[op][inProgress ? 0 : 1];
}

export function memoryDescriptor(memoryOp: MemoryOp): MemoryToolDescriptor {
  return { tier: 'memory', memoryOp, category: (inProgress) => memoryCategory(memoryOp, inProgress) };
}

/** Words for file tools that work on the agent's notes. */
export const MEMORY_VFS_TOOL_DESCRIPTORS: ReadonlyMap<string, MemoryToolDescriptor> = new Map([
  ['write_file', memoryDescriptor('save')],
  ['edit_file', memoryDescriptor('save')],
  ['read_file', memoryDescriptor('recall')],
  ['delete_file', memoryDescriptor('forget')],
  ['list_files', memoryDescriptor('list')],
  ['glob', memoryDescriptor('list')],
  ['grep', memoryDescriptor('list')],
]);

/** Describes a tool that no table names: its name becomes the words. */
export function fallbackMinorDescriptor(name: string): MinorToolDescriptor {
  // Underscores must go first, because \b treats them as part of a word: run_my_tool becomes 'Run
  // My Tool', but would otherwise end as 'Run_my_tool'.
  const title = name.replaceAll('_', ' ').replace(/\b[a-z]/g, (letter) => letter.toUpperCase());
  // The same title serves for running and finished calls, as a tense can't be derived from a name.
  // Argument values are offered in the object's key order.
  return minor(title, title, title, ({ args }) => firstText(...Object.values(args)));
}
