/*
 * Describes the tools that have a card: their words, their header text, whether they have a body
 * and, for files, their line counts. A descriptor is found by tool name in the map at the end and
 * reads everything from the call it is given. Arguments can be missing or of a wrong type, so the
 * helpers fall back to an empty text or list, and the card then shows the category as its title.
 */
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isToolError } from '@vorn/client-core/feed/tool-call-state';
import { counted } from '@vorn/client-core/text/counted';
import { firstText } from './first-text';
import { jobCommand } from './job-command';
import { editLocStats, writeLocStats } from './line-stats';
import { pathDetail } from './minor-tools';
import type { ImportantToolDescriptor } from './tool-descriptor';

const QUESTION_SHOWN = 80;

export const bashCommand = ({ args }: Pick<ToolCallInfo, 'args'>) => firstText(args.command) ?? '';

/** The file that an edit or a write names. */
export const writtenFile = ({ args }: Pick<ToolCallInfo, 'args'>) => firstText(args.path, args.file_path) ?? '';

/** The texts of the questions that a call asks. */
export function questionsOf({ args: { questions } }: Pick<ToolCallInfo, 'args'>): string[] {
  if (!Array.isArray(questions)) return [];
  // An entry without a text becomes an empty string and is not dropped, so the count in the header
  // stays right: `[{ question: 'Who?' }, null]` gives two entries.
  return questions.map((question: { question?: unknown } | null) => firstText(question?.question) ?? '');
}

const bashDescriptor: ImportantToolDescriptor = {
  tier: 'important',
  displayName: 'Terminal',
  category: (inProgress) => (inProgress ? 'Running command' : 'Ran command'),
  detail: (call) => bashCommand(call) || null,
  // A running command has a body even before its first output; a pending one without output has
  // none.
  hasContent: ({ status, result, outputChunks }) =>
    status === 'running' || Boolean(result) || Boolean(outputChunks?.length),
  headerText: bashCommand,
};

const spawnJobDescriptor: ImportantToolDescriptor = {
  tier: 'important',
  displayName: 'Terminal',
  category: (inProgress) => (inProgress ? 'Running command in background' : 'Ran command in background'),
  detail: (call) => jobCommand(call) ?? '',
  // The card of a background command is its header alone.
  hasContent: () => false,
  headerText: (call) => jobCommand(call) ?? '',
};

const fileDescriptor: Pick<ImportantToolDescriptor, 'tier' | 'detail' | 'hasContent' | 'headerText'> = {
  tier: 'important',
  detail: pathDetail,
  hasContent: (call) => {
    const { old_string: before, new_string: after, content } = call.args;
    const isEdit = typeof before === 'string' && typeof after === 'string';
    // A failed call has its error to show, whatever its arguments. Empty texts count for an edit,
    // as when text is only removed, but empty `content` gives a write no body.
    return isToolError(call) || isEdit || firstText(content) !== null;
  },
  headerText: writtenFile,
};

const editDescriptor: ImportantToolDescriptor = {
  ...fileDescriptor,
  displayName: 'Edit File',
  category: (inProgress) => (inProgress ? 'Editing file' : 'Edited file'),
  headerStat: editLocStats,
};

const writeDescriptor: ImportantToolDescriptor = {
  ...fileDescriptor,
  displayName: 'Write File',
  category: (inProgress) => (inProgress ? 'Writing file' : 'Wrote file'),
  headerStat: writeLocStats,
};

const askUserDescriptor: ImportantToolDescriptor = {
  tier: 'important',
  displayName: 'Question',
  category: (inProgress) => (inProgress ? 'Asking question' : 'Asked question'),
  detail(call) {
    const [question] = questionsOf(call);
    if (!question) return null;
    // The three dots count towards the limit: 81 characters become 77 and the dots, 80 in all.
    return question.length > QUESTION_SHOWN ? `${question.slice(0, QUESTION_SHOWN - 3)}...` : question;
  },
  hasContent: () => true,
  headerText(call) {
    const verb = call.status === 'completed' ? 'Asked' : 'Asking';
    const { length } = questionsOf(call);
    if (length === 0) return `${verb} a question`;
    return `${verb} ${counted(length, 'user question')}`;
  },
};

/**
 * Each name here also needs an entry in IMPORTANT_RENDERERS, or drawing its card throws.
 */
export const IMPORTANT_TOOL_DESCRIPTORS: ReadonlyMap<string, ImportantToolDescriptor> = new Map([
  ['bash', bashDescriptor],
  ['execute_command', bashDescriptor],
  ['spawn_job', spawnJobDescriptor],
  ['edit_file', editDescriptor],
  ['write_file', writeDescriptor],
  ['ask_user', askUserDescriptor],
]);
