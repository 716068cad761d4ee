import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { basename } from '@vorn/gateway-api/paths';
import { lazy, type ReactNode, Suspense } from 'react';
import { HighlightedCodeBlock } from '../../code/highlighted-code-block';
import { describe } from '../../tools/describe-tool';
import type { Provenance, TransferProvenance } from '../../tools/provenance/provenance';
import { type ApprovalActions, ApprovalBox, ApprovalCard, MetaRow, MonoValue } from './approval-card';
import { revealHidden } from './revealed-text';

const DiffBlock = lazy(() => import('../../code/diff-block'));

interface ToolApprovalCardProps extends ApprovalActions {
  tool: Pick<ToolCallInfo, 'name' | 'args'>;
  provenance: Provenance | null;
  transferProvenance: TransferProvenance | null;
}

interface Card {
  title: string;
  subtitle?: string;
  body: ReactNode;
}

type Args = ToolCallInfo['args'];

const textOf = (value: unknown) => (typeof value === 'string' ? value : '');
const fileName = (path: string) => basename(path) || 'file';

/** Shows what exactly will run. */
export function ToolApprovalCard({ tool, provenance, transferProvenance, ...actions }: ToolApprovalCardProps) {
  const draw = CARDS.get(tool.name);
  const card = draw?.(tool.args, provenance, transferProvenance) ?? anyOther(tool);
  return (
    <ApprovalCard title={card.title} subtitle={card.subtitle} {...actions}>
      {card.body}
    </ApprovalCard>
  );
}

/** Null for arguments that the card could not show in full. */
type DrawCard = (args: Args, single: Provenance | null, transfer: TransferProvenance | null) => Card | null;

const CARDS = new Map<string, DrawCard>([
  [
    'edit_file',
    ({ path, file_path, old_string: before, new_string: after }, single) => {
      if (typeof before !== 'string' || typeof after !== 'string') return null;
      const file = textOf(path) || textOf(file_path) || 'file';
      return {
        title: fileName(file),
        subtitle: file,
        body: (
          <ApprovalBox isCode single={single}>
            <Suspense fallback={<div className="h-20" />}>
              <DiffBlock name={fileName(file)} oldString={revealHidden(before)} newString={revealHidden(after)} />
            </Suspense>
          </ApprovalBox>
        ),
      };
    },
  ],
  [
    'write_file',
    ({ path, file_path, content }, single) => {
      if (typeof content !== 'string') return null;
      const file = textOf(path) || textOf(file_path) || 'file';
      return {
        title: fileName(file),
        subtitle: file,
        body: (
          <ApprovalBox isCode single={single}>
            <HighlightedCodeBlock filename={fileName(file)} contents={revealHidden(content)} />
          </ApprovalBox>
        ),
      };
    },
  ],
  [
    'bash',
    ({ command }, single) =>
      typeof command !== 'string'
        ? null
        : {
            title: 'Run command',
            body: (
              <ApprovalBox isCode single={single} maxHeight={150}>
                <HighlightedCodeBlock filename="command.sh" contents={revealHidden(command)} />
              </ApprovalBox>
            ),
          },
  ],
  ['delete_file', ({ path }, single) => onFile('Delete file', path, single)],
  ['read_file', ({ path }, single) => onFile('Read file', path, single)],
  [
    'copy_file',
    ({ source, destination }, _, transfer) =>
      typeof source !== 'string' || typeof destination !== 'string'
        ? null
        : {
            title: 'Copy file',
            body: (
              <ApprovalBox transfer={transfer}>
                <MetaRow isNarrow label="From:">
                  <MonoValue>{source}</MonoValue>
                </MetaRow>
                <MetaRow isNarrow label="To:">
                  <MonoValue>{destination}</MonoValue>
                </MetaRow>
              </ApprovalBox>
            ),
          },
  ],
  [
    'list_files',
    ({ path, pattern, recursive }, single) => {
      const folder = textOf(path) || '.';
      return search('List files', folder, folder, single, [
        ['pattern:', textOf(pattern)],
        ['recursive', recursive === true ? '' : null],
      ]);
    },
  ],
  [
    'grep',
    ({ path, pattern, file_pattern: files }, single) =>
      typeof pattern !== 'string'
        ? null
        : search('Search files', textOf(path) || '.', pattern, single, [
            ['in:', textOf(path) || null],
            ['files:', textOf(files) || null],
          ]),
  ],
  [
    'glob',
    ({ path, pattern }, single) =>
      typeof pattern !== 'string'
        ? null
        : search('Find files', textOf(path) || '.', pattern, single, [['in:', textOf(path) || null]]),
  ],
  ['ask_user', askPerson],
]);

function onFile(title: string, path: unknown, single: Provenance | null): Card | null {
  if (typeof path !== 'string') return null;
  return {
    title,
    subtitle: path,
    body: (
      <ApprovalBox single={single}>
        <MonoValue>{fileName(path)}</MonoValue>
      </ApprovalBox>
    ),
  };
}

/** A fact without a value is null; one whose value is empty is a word of its own. */
function search(
  title: string,
  subtitle: string,
  value: string,
  single: Provenance | null,
  facts: readonly (readonly [label: string, value: string | null])[],
): Card {
  const shown = facts.filter(([label, fact]) => fact !== null && (fact !== '' || !label.endsWith(':')));
  return {
    title,
    subtitle,
    body: (
      <ApprovalBox single={single}>
        <MonoValue>{value}</MonoValue>
        {shown.length > 0 && (
          <p className="text-small text-faint flex flex-wrap gap-x-3 pt-0.5">
            {shown.map(([label, fact]) => (
              <span key={label} className="wrap-anywhere">
                {label} {fact && <span className="font-mono">{revealHidden(fact)}</span>}
              </span>
            ))}
          </p>
        )}
      </ApprovalBox>
    ),
  };
}

interface AskedQuestion {
  question?: unknown;
  options?: { label?: unknown }[] | null;
}

function askPerson({ person, questions }: Args): Card | null {
  if (typeof person !== 'string' || !person || !Array.isArray(questions) || questions.length === 0) return null;
  return {
    title: 'Ask',
    subtitle: person,
    body: (
      <ApprovalBox>
        {questions.map((asked: AskedQuestion, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a question is its place
          <div key={index} className="wrap-anywhere not-first:pt-1.5">
            <p>{revealHidden(textOf(asked.question))}</p>
            {asked.options && asked.options.length > 0 && (
              <p className="text-small text-faint">
                {asked.options.map(({ label }) => revealHidden(textOf(label))).join(' · ')}
              </p>
            )}
          </div>
        ))}
      </ApprovalBox>
    ),
  };
}

function anyOther({ name, args }: ToolApprovalCardProps['tool']): Card {
  const descriptor = describe(name);
  return {
    title: descriptor.tier === 'memory' ? name : descriptor.displayName,
    subtitle: name,
    body: (
      <ApprovalBox maxHeight={256}>
        <pre className="text-small text-primary font-mono leading-[18px] wrap-anywhere whitespace-pre-wrap">
          {revealHidden(JSON.stringify(args, null, 2))}
        </pre>
      </ApprovalBox>
    ),
  };
}
