import { Cloud, GitBranch, Tag, Target } from 'lucide-react';
import { BASE_REF_COLOR, type GraphRef, type GraphViewModel, ROW_SURFACE } from './commit-graph';

const REF_ICONS = { head: Target, local_branch: GitBranch, remote_branch: Cloud, tag: Tag };

interface RefChipProps {
  r: GraphRef;
  iconOnly?: boolean;
}

/** A branch or tag. It has its lane's colour if the history was read from there. */
export function RefChip({ r: { name, kind, color }, iconOnly = false }: RefChipProps) {
  const isCurrent = kind === 'local_branch' && color !== undefined;
  const Icon = isCurrent ? Target : REF_ICONS[kind];
  // On the orange of the base only dark letters can be read.
  const ink = color === BASE_REF_COLOR ? 'var(--color-on-accent)' : ROW_SURFACE;
  return (
    <span
      style={color ? { background: color, color: ink } : undefined}
      className={`text-small inline-flex h-4.5 max-w-full shrink-0 items-center gap-0.5 rounded-full ${iconOnly ? 'px-1' : 'pr-2 pl-1'} ${color ? '' : 'bg-primary/15 text-primary'}`}
    >
      <span className="flex w-4 shrink-0 justify-center">
        <Icon size={13} aria-hidden="true" />
      </span>
      {iconOnly ? <span className="sr-only">{name}</span> : <span className="max-w-36 truncate">{name}</span>}
    </span>
  );
}

/** Returns the chips of a row: the refs from which the history was read. */
export function rowChips({ references }: GraphViewModel): { ref: GraphRef; iconOnly: boolean }[] {
  const tips = references.filter(({ kind, color }) => kind !== 'head' && color);
  const local = tips.find(({ kind }) => kind === 'local_branch');
  return tips.map((ref) => ({
    ref,
    // The local branch beside it has the same name.
    iconOnly: ref.kind === 'remote_branch' && local !== undefined && ref.name.endsWith(`/${local.name}`),
  }));
}
