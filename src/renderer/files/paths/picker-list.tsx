import { Check, CircleSlash, CornerDownLeft, Folder } from 'lucide-react';
import { type MouseEvent, type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { Spinner } from '../../components/ui/controls/spinner';
import { AnimatedChevron } from '../../components/ui/motion/animated-chevron';
import { type FailureReason, isRetryableFailure, type UnavailableReason } from '../../store/files/outcomes';
import type { TreeController } from '../../store/files/tree-controller';
import { issueCopy } from '../path-problems';
import { readableName } from '../readable-name';
import { FileTypeIcon } from '../tree/file-type-icon';
import { ROW_LOOK, ROW_PX, RowIndent } from '../tree/row-look';
import type { PathOption, PickerLine } from './path-options';

/** A longer list scrolls. The menu, with its search field and footer, is then 384 px high. */
const MOST_ROWS_IN_VIEW = 10;
/** Rows are drawn in steps of this many, with one more step above and below the view. */
const STEP = 10;

interface PickerListProps {
  id: string;
  label: string;
  lines: readonly PickerLine[];
  /** Names the folder and the query. When it changes, the list begins at the top again. */
  subject: string;
  active: PathOption | undefined;
  /** The entry on the top level that is open now. */
  currentName: string | undefined;
  /** The list has its full height from the start: above its trigger, it would otherwise move with each new row. */
  isTall: boolean;
  controller: TreeController;
  retrySearch(): void;
  isChoosable(option: PathOption): boolean;
  onClick(option: PathOption, isOnFold: boolean): void;
  onDoubleClick?(option: PathOption, isOnFold: boolean): void;
}

/** Folders hold thousands of entries, so only rows near the view are drawn. None takes the focus from the text field. */
export function PickerList(props: PickerListProps) {
  const { id, label, lines, subject, active, isTall } = props;
  const scroller = useRef<HTMLDivElement>(null);
  const activeLine = lines.findIndex((line) => line.type === 'option' && line.option === active);
  const { step, onScroll } = useStillLines(scroller, lines, subject, activeLine);

  // The list never gets lower, so that nothing around it moves while results come in.
  const [tallest, setTallest] = useState(isTall ? MOST_ROWS_IN_VIEW : 1);
  const inView = Math.min(lines.length, MOST_ROWS_IN_VIEW);
  if (inView > tallest) setTallest(inView);

  const from = Math.max(0, (step - 1) * STEP);
  return (
    <div
      ref={scroller}
      id={id}
      role="listbox"
      aria-label={label}
      onMouseDown={(event) => event.preventDefault()}
      onScroll={onScroll}
      style={{ height: tallest * ROW_PX }}
      className="group/tree scroll-mask-y min-h-0 overflow-y-auto [overflow-anchor:none]"
    >
      <div style={{ height: lines.length * ROW_PX, paddingTop: from * ROW_PX }}>
        {lines.slice(from, (step + 2) * STEP + MOST_ROWS_IN_VIEW).map((line) => (
          <Line key={line.key} line={line} {...props} />
        ))}
      </div>
    </div>
  );
}

/** Keeps the row under the pointer in its place, or else the highlighted one, while others come and go. */
function useStillLines(
  scroller: React.RefObject<HTMLDivElement | null>,
  lines: readonly PickerLine[],
  subject: string,
  activeLine: number,
) {
  const [step, setStep] = useState(0);
  const onScroll = () => setStep(Math.floor((scroller.current?.scrollTop ?? 0) / ROW_PX / STEP));
  const activeKey = lines[activeLine]?.key;
  const before = useRef({ lines, subject, activeKey });
  useLayoutEffect(() => {
    const { current: element } = scroller;
    const { current: old } = before;
    before.current = { lines, subject, activeKey };
    if (!element) return;
    const content = element.firstElementChild as HTMLElement;
    if (subject !== old.subject) {
      content.style.minHeight = '';
      element.scrollTop = 0;
    } else if (lines !== old.lines) {
      const held = element.querySelector<HTMLElement>('[data-line]:hover')?.dataset.line ?? activeKey;
      const [from, to] = [old.lines, lines].map((all) => all.findIndex(({ key }) => key === held));
      if (from !== undefined && to !== undefined && from >= 0 && to >= 0 && from !== to) {
        const scrollTop = element.scrollTop + (to - from) * ROW_PX;
        // Lets the list scroll that far, even if few rows follow.
        content.style.minHeight = `${scrollTop + element.clientHeight}px`;
        element.scrollTop = scrollTop;
      }
    }
    if (activeLine >= 0 && (activeKey !== old.activeKey || subject !== old.subject)) {
      const top = activeLine * ROW_PX;
      const highest = top + ROW_PX - element.clientHeight;
      element.scrollTop = Math.min(Math.max(element.scrollTop, highest), top);
    }
    setStep(Math.floor(element.scrollTop / ROW_PX / STEP)); // draws the rows in view before the browser paints
  }, [scroller, lines, subject, activeKey, activeLine]);
  return { step, onScroll };
}

function Line({ line, ...list }: PickerListProps & { line: PickerLine }) {
  const { controller, retrySearch } = list;
  switch (line.type) {
    case 'option':
      return <OptionRow {...list} lineKey={line.key} index={line.index} option={line.option} />;
    case 'folder':
      return (
        <Note depth={line.depth} sign={<Folder size={14} />}>
          <span className="truncate">{readableName(line.label)}</span>
        </Note>
      );
    case 'searching':
      return <Loading label="Searching…" />;
    case 'search-issue':
      return (
        <IssueRow
          reason={line.reason}
          copy={line.shown > 0 ? "Couldn't search deeper" : undefined}
          onRetry={retrySearch}
        />
      );
    case 'empty':
      return <Note>Empty folder.</Note>;
    case 'no-matches':
      return <Note>No matches.</Note>;
    case 'cut':
      return <Note>Showing the first {line.shown} matches.</Note>;
    case 'level': {
      const { type, path, depth } = line.row;
      if (type === 'loading') return <Loading label="Loading…" depth={depth} />;
      if (type === 'issue') {
        return <IssueRow reason={line.row.reason} depth={depth} onRetry={() => controller.retry(path)} />;
      }
      const { loading } = line.row;
      return (
        <Note depth={depth}>
          <RowAction isBusy={loading} onClick={() => controller.loadMore(path)}>
            {loading ? 'Loading…' : 'Show more…'}
          </RowAction>
        </Note>
      );
    }
  }
}

interface OptionRowProps extends PickerListProps {
  lineKey: string;
  index: number;
  option: PathOption;
}

function OptionRow({
  id,
  lineKey,
  index,
  option,
  active,
  currentName,
  isChoosable,
  onClick,
  onDoubleClick,
}: OptionRowProps) {
  const { name, kind, depth, treePath, expanded, isTyped } = option;
  const isActive = option === active;
  const isOnFold = ({ target }: MouseEvent) => (target as Element).closest('[data-fold]') !== null;
  const look = isActive ? 'bg-surface-active text-highlight' : 'text-primary enabled:hover:bg-surface-hover';
  return (
    <button
      type="button"
      role="option"
      id={`${id}-${index}`}
      aria-selected={isActive}
      tabIndex={-1}
      disabled={!isChoosable(option)}
      data-line={lineKey}
      onClick={(event) => onClick(option, isOnFold(event))}
      onDoubleClick={(event) => onDoubleClick?.(option, isOnFold(event))}
      className={`${ROW_LOOK} enabled:hover:text-highlight disabled:opacity-60 ${look}`}
    >
      <RowIndent depth={depth} />
      {isTyped ? (
        <>
          <Sign>
            <CornerDownLeft size={14} />
          </Sign>
          Open
          {/* A path that is too long is cut at its beginning, since people have typed its end. */}
          <span dir="rtl" className="text-small text-muted truncate font-mono">
            <bdi dir="ltr">{readableName(option.path)}</bdi>
          </span>
        </>
      ) : (
        <>
          {kind === 'directory' && treePath !== undefined ? (
            <span
              data-fold=""
              className="text-dim hover:text-highlight flex h-full w-4 shrink-0 items-center justify-center"
            >
              <AnimatedChevron open={expanded ?? false} />
            </span>
          ) : (
            <Sign>{kind === 'directory' ? <Folder size={14} /> : <FileTypeIcon name={name} />}</Sign>
          )}
          <span className="min-w-0 flex-1 truncate whitespace-pre">{readableName(name)}</span>
          {treePath !== undefined && depth === 0 && name === currentName && <Check size={14} className="shrink-0" />}
        </>
      )}
    </button>
  );
}

const Sign = ({ children }: { children?: ReactNode }) => (
  <span className="text-dim flex w-4 shrink-0 justify-center">{children}</span>
);

interface NoteProps {
  depth?: number;
  sign?: ReactNode;
  className?: string;
  children: ReactNode;
}

const Note = ({ depth = 0, sign, className = '', children }: NoteProps) => (
  <div className={`${ROW_LOOK} text-dim ${className}`}>
    <RowIndent depth={depth} />
    {sign && <Sign>{sign}</Sign>}
    {children}
  </div>
);

const Loading = ({ label, depth }: { label: string; depth?: number }) => (
  <Note depth={depth} sign={<Spinner size={12} />} className="loading-appear">
    {label}
  </Note>
);

interface IssueRowProps {
  reason: UnavailableReason | FailureReason;
  depth?: number;
  /** Replaces the text for the reason. */
  copy?: string;
  onRetry(): void;
}

export const IssueRow = ({ reason, depth, copy = issueCopy(reason), onRetry }: IssueRowProps) => (
  <Note depth={depth} sign={<CircleSlash size={14} />}>
    {copy}
    {isRetryableFailure(reason) && (
      <RowAction onClick={onRetry} className="text-highlight decoration-line-strong underline underline-offset-3">
        Retry
      </RowAction>
    )}
  </Note>
);

interface RowActionProps {
  isBusy?: boolean;
  className?: string;
  onClick(): void;
  children: ReactNode;
}

/** Has the role of an option, since a list box may contain nothing else. */
const RowAction = ({ isBusy = false, className = 'hover:text-highlight', onClick, children }: RowActionProps) => (
  <button
    type="button"
    role="option"
    aria-selected={false}
    tabIndex={-1}
    disabled={isBusy}
    onClick={onClick}
    className={className}
  >
    {children}
  </button>
);
