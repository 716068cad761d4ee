import { areSame } from '@vorn/client-core/store/are-same';
import { CircleSlash } from 'lucide-react';
import { memo, type ReactNode } from 'react';
import { Spinner } from '../../components/ui/controls/spinner';
import { AnimatedChevron } from '../../components/ui/motion/animated-chevron';
import { beginsPart, cutAt } from '../../components/ui/row-parts';
import { useDrawnPart } from '../../components/ui/scrolling/use-drawn-part';
import { isRetryableFailure } from '../../store/files/outcomes';
import type { TreeController, TreeEntryRow, TreeRow } from '../../store/files/tree-controller';
import { issueCopy } from '../path-problems';
import { readableName } from '../readable-name';
import { FileTypeIcon } from './file-type-icon';
import { NameRow, type Naming } from './name-row';
import { LEVEL_PX, ROW_LOOK, ROW_PX, RowIndent } from './row-look';

/** The width of an entry's sign, with the gap after it. */
const SIGN_PX = 22;

/**
 * Cuts the rows into parts. Parts begin at certain names, so that few rows change their part when others come or go. They
 * also begin at the `named` rows, whose names people edit: the field stays as long as its part.
 */
export const cutIntoTreeParts = (rows: readonly TreeRow[], named: ReadonlySet<string>) =>
  cutAt(rows, (row) => row.type === 'entry' && (named.has(row.path) || beginsPart(row.path)));

/** Returns a row's key, which the row carries as `data-row`. */
export const rowKey = ({ type, path }: TreeRow) => `${type}:${path}`;

interface TreePartProps {
  rows: readonly TreeRow[];
  /** The names that are being edited at these rows. */
  namings: readonly Naming[];
  /** The row whose menu is open. */
  markedPath: string | null;
  controller: TreeController;
}

/** Some rows of a tree, drawn only near the view. */
export const TreePart = memo(
  function TreePart({ rows, namings, markedPath, controller }: TreePartProps) {
    const [part, drawn] = useDrawnPart();
    const height = (rows.length + namings.filter(({ isNew }) => isNew).length) * ROW_PX;
    return (
      <div ref={part} style={{ height }} className="[content-visibility:auto]">
        {drawn !== 'nothing' &&
          rows.flatMap((row) => {
            const own = row.type === 'entry' ? namings.filter(({ path }) => path === row.path) : [];
            const renaming = own.find(({ isNew }) => !isNew);
            const newFolder = own.find(({ isNew }) => isNew);
            return [
              renaming && row.type === 'entry' ? (
                <NameRow key={rowKey(row)} naming={renaming}>
                  <EntrySign row={row} />
                </NameRow>
              ) : (
                <Row
                  key={rowKey(row)}
                  row={row}
                  isNear={drawn === 'all'}
                  isMarked={row.path === markedPath}
                  controller={controller}
                />
              ),
              newFolder && <NewFolderRow key={`new:${row.path}`} naming={newFolder} />,
            ];
          })}
      </div>
    );
  },
  (before, after) =>
    before.controller === after.controller &&
    before.markedPath === after.markedPath &&
    areSame(before.rows, after.rows) &&
    areSame(before.namings, after.namings),
);

export const NewFolderRow = ({ naming }: { naming: Naming }) => (
  <NameRow naming={naming}>
    <AnimatedChevron open={false} />
  </NameRow>
);

interface RowProps {
  row: TreeRow;
  /** False draws only the row's name. */
  isNear: boolean;
  isMarked: boolean;
  controller: TreeController;
}

/** A row of the tree. Clicks on entries are handled by the pane around it. */
const Row = memo(function Row({ row, isNear, isMarked, controller }: RowProps) {
  const { path, depth } = row;
  switch (row.type) {
    case 'entry':
      return (
        <button
          type="button"
          role="treeitem"
          aria-level={depth + 1}
          aria-expanded={row.kind === 'directory' ? row.expanded : undefined}
          aria-disabled={row.kind === 'other' || undefined} // still has a context menu
          data-row={rowKey(row)}
          className={`${ROW_LOOK} -outline-offset-2 ${isMarked ? 'bg-surface-hover text-highlight' : 'text-primary'} not-aria-disabled:hover:bg-surface-hover not-aria-disabled:hover:text-highlight aria-disabled:text-muted aria-disabled:opacity-60`}
        >
          {isNear && <RowIndent depth={depth} />}
          {isNear && (
            <span data-fold="" className="text-dim flex h-full w-4 shrink-0 items-center justify-center">
              <EntrySign row={row} />
            </span>
          )}
          <span
            style={isNear ? undefined : { paddingLeft: depth * LEVEL_PX + SIGN_PX }}
            className="truncate whitespace-pre"
          >
            {readableName(row.name)}
          </span>
        </button>
      );
    case 'loading':
      return (
        <Note row={row} sign={<Spinner size={12} />}>
          Loading…
        </Note>
      );
    case 'issue':
      return (
        <Note row={row} sign={<CircleSlash size={14} />}>
          {issueCopy(row.reason)}
          {isRetryableFailure(row.reason) && (
            <button
              type="button"
              onClick={() => controller.retry(path)}
              className="text-highlight decoration-line-strong underline underline-offset-3"
            >
              Retry
            </button>
          )}
        </Note>
      );
    case 'more':
      return (
        <Note row={row}>
          <button
            type="button"
            aria-disabled={row.loading} // unlike `disabled`, this keeps the focus
            onClick={() => controller.loadMore(path)}
            className="hover:text-highlight aria-disabled:text-dim"
          >
            {row.loading ? 'Loading…' : 'Show more…'}
          </button>
        </Note>
      );
  }
});

function EntrySign({ row }: { row: TreeEntryRow }) {
  return row.kind === 'directory' ? <AnimatedChevron open={row.expanded} /> : <FileTypeIcon name={row.name} />;
}

interface NoteProps {
  row: TreeRow;
  sign?: ReactNode;
  children: ReactNode;
}

const Note = ({ row, sign, children }: NoteProps) => (
  <div
    role="treeitem"
    tabIndex={-1}
    aria-level={row.depth + 1}
    data-row={rowKey(row)}
    className={`${ROW_LOOK} text-dim`}
  >
    <RowIndent depth={row.depth} />
    <span className="flex w-4 shrink-0 justify-center">{sign}</span>
    {children}
  </div>
);
