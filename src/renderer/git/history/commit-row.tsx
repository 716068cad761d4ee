import { isSameData } from '@vorn/client-core/store/same-data';
import type { GitLogCommit } from '@vorn/toolbox-protocol/operations/git-log-page';
import { memo } from 'react';
import { type GraphViewModel, RailCell } from './commit-graph';
import { RefChip, rowChips } from './ref-chip';

interface CommitRowProps {
  viewModel: GraphViewModel;
  hovered: boolean;
  onOpen(commit: GitLogCommit): void;
}

/** No window is wide enough for more. */
const MAX_CHARS = 500;

const HOVER_SURFACE = '[--gg-row-surface:color-mix(in_srgb,var(--color-popover-bg)_96%,var(--color-foreground))]';

export const CommitRow = memo(({ viewModel, hovered, onOpen }: CommitRowProps) => {
  const { commit, kind } = viewModel;
  return (
    <button
      type="button"
      data-oid={commit.oid}
      onClick={() => onOpen(commit)}
      className={`text-normal h-tool-row flex w-full items-center gap-1.5 pr-2 pl-1 text-left -outline-offset-2 ${hovered ? `bg-(--gg-row-surface) ${HOVER_SURFACE}` : ''}`}
    >
      <RailCell viewModel={viewModel} />
      <span className="min-w-0 flex-1 truncate">
        <span className={`${kind === 'HEAD' ? 'font-semibold' : ''} ${hovered ? 'text-highlight' : 'text-primary'}`}>
          {commit.subject.slice(0, MAX_CHARS)}
        </span>{' '}
        <bdi className="text-small text-dim ps-1">{commit.authorName.slice(0, MAX_CHARS)}</bdi>
      </span>
      {rowChips(viewModel).map(({ ref, iconOnly }) => (
        <RefChip key={`${ref.kind} ${ref.name}`} r={ref} iconOnly={iconOnly} />
      ))}
    </button>
  );
}, isSameData);
