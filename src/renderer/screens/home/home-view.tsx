import { briefingRunActive } from '@vorn/client-core/briefing/briefing-slice';
import { RefreshCw } from 'lucide-react';
import { type ReactNode, type RefObject, useEffect, useMemo, useRef } from 'react';
import { IconButton } from '../../components/ui/controls/icon-button';
import { Spinner } from '../../components/ui/controls/spinner';
import { formatAgo } from '../../components/ui/format-ago';
import { Tooltip } from '../../components/ui/hover-details/tooltip';
import { useMinute } from '../../components/ui/use-minute';
import { Composer } from '../../composer/composer';
import { CitationContext } from '../../markdown/citations/citation-context';
import { vornStore } from '../../store/session/running-session';
import { useVornStore } from '../../store/session/session-scope';
import { Lede } from './briefing-text';
import { ConnectedPluginsRow } from './connected-plugins';
import { NoBriefing } from './no-briefing';
import { scrollColumnAbove } from './scroll-column-above';
import { TasksColumn } from './tasks/tasks-column';

/** Home: the agent's summary of the day, the tasks, and a composer for new threads. */
export function NoteFromVorn() {
  const isMissing = useVornStore(
    ({ briefing, briefingError, isBriefingKnown }) => !briefing && (isBriefingKnown || briefingError !== null),
  );
  const columns = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const { isBriefingKnown, fetchBriefing } = vornStore().getState();
    if (isBriefingKnown) void fetchBriefing(); // else the session is just reading the first one
  }, []);
  return (
    <section aria-label="Home" className="absolute inset-0 flex flex-col">
      <div className="@container min-h-0 grow pt-10">
        {isMissing ? <NoBriefing /> : <BriefingBody columnsRef={columns} />}
      </div>
      <div
        onWheel={(event) => scrollColumnAbove(event, columns.current)}
        className="flex max-h-3/5 shrink-0 flex-col items-center px-2 pb-1"
      >
        <div className="max-w-home flex min-h-0 w-full flex-col">
          <Composer variant="home" />
        </div>
      </div>
    </section>
  );
}

/** Greeting, summary and tasks. The greeting shows even before the first briefing has arrived. */
function BriefingBody({ columnsRef }: { columnsRef: RefObject<HTMLDivElement | null> }) {
  const todos = useVornStore((state) => state.briefing?.todos);
  const citations = useVornStore((state) => state.briefing?.citations);
  const registry = useMemo(() => new Map(citations?.map((citation) => [citation.id, citation])), [citations]);
  return (
    <CitationContext value={registry}>
      <div
        ref={columnsRef}
        className="max-w-page max-md:scroll-cover-y @max-xl:scroll-cover-y mx-auto h-full space-y-8 overflow-y-auto px-6 md:@xl:flex md:@xl:gap-10 md:@xl:space-y-0 md:@xl:overflow-visible"
      >
        <BriefingColumn>
          <Note />
        </BriefingColumn>
        <BriefingColumn>{todos && <TasksColumn todos={todos} />}</BriefingColumn>
      </div>
    </CitationContext>
  );
}

/** One of two columns. Side by side, each scrolls by itself; one above the other, they scroll together. */
const BriefingColumn = ({ children }: { children: ReactNode }) => (
  // The margin leaves room for the outline of what has the focus.
  <div className="md:@xl:scroll-cover-y -mx-1 min-w-0 px-1 md:@xl:flex-1 md:@xl:overflow-y-auto">{children}</div>
);

function Note() {
  const lede = useVornStore((state) => state.briefing?.lede);
  const isHere = lede !== undefined;
  const createdAt = useVornStore((state) => state.briefingCreatedAt);
  const name = useVornStore((state) => state.user?.name);
  const catalog = useVornStore((state) => state.catalog);
  useEffect(() => void vornStore().getState().fetchCatalog(), []);
  const now = useMinute();
  const plugins = catalog.filter(({ connected }) => connected);
  return (
    <>
      <div className="flex min-h-9 items-center justify-between gap-2">
        <h1 className={`text-title text-highlight min-w-0 font-medium wrap-anywhere ${isHere ? '' : 'loading-appear'}`}>
          {casualGreeting(now)}, {name?.trim().split(' ')[0] || 'there'}
        </h1>
        {isHere && <RegenerateButton />}
      </div>
      {isHere ? (
        <div className="pt-3">
          <Lede text={lede} />
          {/* Keeps its height while the catalog loads, since tasks may stand below. */}
          <div className="flex min-h-18.5 flex-col items-start gap-3 pt-4">
            {createdAt && plugins.length > 0 && (
              <p className="text-normal text-faint">Briefing from {formatAgo(createdAt)}</p>
            )}
            {catalog.length > 0 && <ConnectedPluginsRow plugins={plugins} />}
          </div>
        </div>
      ) : (
        <div role="status" aria-label="Loading" className="loading-appear pt-4 [animation-delay:1s]!">
          <Spinner />
        </div>
      )}
    </>
  );
}

function RegenerateButton() {
  const isBusy = useVornStore((state) => state.briefingRefreshing || briefingRunActive(state.briefingStatus));
  const label = isBusy ? 'Regenerating…' : 'Regenerate briefing';
  return (
    <Tooltip message={label} placement="left">
      <IconButton
        icon={RefreshCw}
        aria-label={label}
        aria-disabled={isBusy} // `disabled` would take the focus from it
        onClick={isBusy ? undefined : vornStore().getState().refreshBriefing}
        className="aria-disabled:text-faint aria-disabled:pointer-events-none"
        iconClassName={isBusy ? 'animate-spin' : ''}
      />
    </Tooltip>
  );
}

function casualGreeting(date = new Date()) {
  const hour = date.getHours();
  if (hour < 12) return 'Morning';
  return hour < 17 ? 'Afternoon' : 'Evening';
}
