import { OctagonX } from 'lucide-react';
import { useState } from 'react';
import { MonoPill } from '../../components/ui/controls/mono-pill';
import { HoverStateContext, useHoverGroupState } from '../../components/ui/hover-details/hover-group';
import { AnimatedChevron } from '../../components/ui/motion/animated-chevron';
import { AnimatedCollapse } from '../../components/ui/motion/animated-collapse';
import { announceCollapsibleToggle } from '../../components/ui/motion/collapsible-toggle';
import { useShimmerSettle } from '../../components/ui/motion/loading';
import { SourceHoverPreview } from '../../markdown/citations/source-hover-preview';
import { useFaviconsReady } from '../../markdown/images/use-favicons-ready';
import { RowIconSlot, ToolLine, Verb } from '../rows/tool-line';
import type { ToolIcon } from '../tool-icon';
import { PILL_SPACING, SourcePill } from './source-pill';

/** A page that the agent found or read. */
export interface SourceEntry {
  url: string;
  title?: string;
  snippet?: string;
  image?: string | null;
  /** Why it could not be read. */
  error?: string | null;
}

/** A line that the summary unfolds. */
export interface RevealItem {
  key: string;
  icon: ToolIcon;
  hasFailed?: boolean;
  verb(isLoading: boolean): string;
  pill: string;
}

interface SourceSummaryRowProps {
  /** The first are shown. */
  entries: readonly SourceEntry[];
  isRunning: boolean;
  isError: boolean;
  label(isLoading: boolean, isError: boolean, count: number): string;
  reveal: readonly RevealItem[];
}

const PILL_CAP = 3;

/** One line for several pages: how many, and the first of them. */
export function SourceSummaryRow({ entries, isRunning, isError, label, reveal }: SourceSummaryRowProps) {
  const shown = entries.slice(0, PILL_CAP);
  const areIconsReady = useFaviconsReady(shown.map(({ url }) => url));
  const isLoading = isRunning || (shown.length > 0 && !areIconsReady);
  // What was there when the thread was opened does not move in.
  const [hasRun, setHasRun] = useState(isRunning);
  if (isRunning && !hasRun) setHasRun(true);
  const canExpand = !isLoading && !isError && reveal.length > 0;
  const [isOpen, setIsOpen] = useState(false);
  const shimmer = useShimmerSettle(isLoading);
  const tone = isError
    ? 'text-error-ink'
    : `text-foreground not-[.opacity-40]:opacity-60 ${canExpand ? 'hover:opacity-80' : ''} ${shimmer}`;
  return (
    <div>
      <div className="text-normal h-tool-row flex min-w-0 items-center gap-1.5">
        <button
          type="button"
          aria-expanded={canExpand ? isOpen : undefined}
          disabled={!canExpand}
          onClick={({ currentTarget }) => {
            announceCollapsibleToggle(currentTarget);
            setIsOpen(!isOpen);
          }}
          className={`rounded-small flex min-w-0 items-center gap-1.5 ${tone}`}
        >
          <RowIconSlot className="text-current!">
            {isError ? <OctagonX size={13} /> : <AnimatedChevron open={isOpen} />}
          </RowIconSlot>
          <span className="truncate">{label(isLoading, isError, entries.length)}</span>
        </button>
        {!isLoading && !isError && shown.length > 0 && (
          <SourcePills
            entries={shown}
            overflow={entries.length - shown.length}
            className={hasRun ? 'search-pill-in' : ''}
          />
        )}
      </div>
      <AnimatedCollapse open={isOpen}>
        <div className="flex flex-col gap-0.5 pt-0.5 pl-5">
          {reveal.map(({ key, icon: Icon, hasFailed = false, verb, pill }) => (
            <ToolLine key={key} icon={<Icon size={14} className={hasFailed ? 'text-error-ink' : ''} />}>
              <Verb isRunning={isLoading && !hasFailed}>{verb(isLoading)}</Verb>
              <MonoPill>{pill}</MonoPill>
            </ToolLine>
          ))}
        </div>
      </AnimatedCollapse>
    </div>
  );
}

interface SourcePillsProps {
  entries: readonly SourceEntry[];
  overflow: number;
  className: string;
}

function SourcePills({ entries, overflow, className }: SourcePillsProps) {
  const { hoverState, onMouseEnter, onMouseLeave } = useHoverGroupState();
  const [activeKey, setActiveKey] = useState<string | null>(null);
  return (
    <HoverStateContext value={hoverState}>
      <span
        role="none"
        onMouseEnter={onMouseEnter}
        onMouseLeave={() => {
          setActiveKey(null);
          onMouseLeave();
        }}
        className="group/titles flex shrink-0"
      >
        {entries.map(({ url, title = '', snippet, image = null, error }, index) => {
          const key = `${url}-${index}`;
          return (
            <SourceHoverPreview
              key={key}
              previewKey={key}
              activeKey={activeKey}
              onActivate={setActiveKey}
              hit={{ title, url, highlights: snippet ? [snippet] : [], image }}
              error={error || null}
              className={`relative ${className} ${index > 0 ? PILL_SPACING : ''}`}
              style={{ zIndex: entries.length - index, animationDelay: `${index * 55}ms` }}
            >
              <SourcePill url={url} title={title} hasFailed={Boolean(error)} />
            </SourceHoverPreview>
          );
        })}
      </span>
      {overflow > 0 && <span className="text-small text-faint shrink-0">+{overflow} others</span>}
    </HoverStateContext>
  );
}
