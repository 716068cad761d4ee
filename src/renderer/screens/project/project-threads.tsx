import type { VThread } from '@vorn/gateway-api/thread';
import { Archive } from 'lucide-react';
import { memo, useDeferredValue, useMemo, useState } from 'react';
import { SelectionActionBar } from '../../components/thread-list/selection-action-bar';
import { ThreadRowList } from '../../components/thread-list/thread-row-list';
import { useSelectionActions } from '../../components/thread-list/use-selection-actions';
import { groupThreadsByTime, type ThreadTimeGroup } from '../../components/thread-time-groups';
import { SearchInput } from '../../components/ui/controls/text-field';
import { useMinute } from '../../components/ui/use-minute';
import { useStore } from '../../store/app-store';

/** Fills what the page has left. */
export function ProjectThreads({ threads }: { threads: readonly VThread[] }) {
  const [query, setQuery] = useState('');
  return (
    <div className="flex min-h-60 grow basis-0 flex-col">
      <SearchInput
        type="search"
        value={query}
        onChange={setQuery}
        placeholder="Search threads..."
        className="shrink-0"
      />
      <div className="min-h-0 grow mask-b-from-[calc(100%-56px)]">
        <div
          data-hide-scrollbar=""
          className="scroll-mask-auto scroll-mask-y h-full overflow-y-auto pb-14 [--scroll-mask-feather:24px]"
        >
          <FoundThreads threads={threads} query={useDeferredValue(query)} />
        </div>
      </div>
      <Selection threads={threads} />
    </div>
  );
}

/** They can be thousands, and must not be drawn again before the letter that was just typed. */
const FoundThreads = memo(function FoundThreads({ threads, query }: { threads: readonly VThread[]; query: string }) {
  const today = useMinute().toDateString();
  const all = useMemo(() => groupThreadsByTime(threads, new Date(today)), [threads, today]);
  const found = useMemo(() => groupsWith(query, all), [query, all]);
  return (
    <ThreadRowList
      groups={found}
      emptyText={query.trim() ? 'No threads found' : 'No threads yet'}
      onOpen={({ id }) => useStore.getState().openPage({ type: 'thread', id })}
    />
  );
});

function groupsWith(query: string, groups: readonly ThreadTimeGroup[]) {
  if (!query.trim()) return groups;
  const wanted = query.toLowerCase();
  const isWanted = ({ title, prompt }: VThread) =>
    title?.toLowerCase().includes(wanted) || prompt.toLowerCase().includes(wanted);
  return groups
    .map(({ label, threads }) => ({ label, threads: threads.filter(isWanted) }))
    .filter(({ threads }) => threads.length > 0);
}

function Selection({ threads }: { threads: readonly VThread[] }) {
  const count = useStore((state) => state.checkedThreadIds.size);
  const { bulkArchiveThreads, clearCheckedThreads } = useStore.getState();
  const { actions, confirmModal } = useSelectionActions(
    { label: 'Archive', icon: Archive, run: bulkArchiveThreads },
    threads,
  );
  return (
    <>
      <SelectionActionBar count={count} actions={actions} onClear={clearCheckedThreads} />
      {confirmModal}
    </>
  );
}
