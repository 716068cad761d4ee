import type { VThread } from '@vorn/gateway-api/thread';
import { Archive } from 'lucide-react';
import { useDeferredValue, useMemo, useState } from 'react';
import { SelectionActionBar } from '../../components/thread-list/selection-action-bar';
import { ThreadRowList } from '../../components/thread-list/thread-row-list';
import { useSelectionActions } from '../../components/thread-list/use-selection-actions';
import { groupThreadsByTime } from '../../components/thread-time-groups';
import { SearchInput } from '../../components/ui/controls/text-field';
import { useStore } from '../../store/app-store';

/** Fills what the page has left. */
export function ProjectThreads({ threads }: { threads: readonly VThread[] }) {
  const [query, setQuery] = useState('');
  const wanted = useDeferredValue(query);
  const groups = useMemo(() => groupThreadsByTime(threadsWith(wanted, threads)), [wanted, threads]);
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
          <ThreadRowList
            groups={groups}
            emptyText={wanted.trim() ? 'No threads found' : 'No threads yet'}
            onOpen={({ id }) => useStore.getState().openPage({ type: 'thread', id })}
          />
        </div>
      </div>
      <Selection threads={threads} />
    </div>
  );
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

function threadsWith(query: string, threads: readonly VThread[]) {
  if (!query.trim()) return threads;
  const wanted = query.toLowerCase();
  return threads.filter(({ title, prompt }) => [title, prompt].some((text) => text?.toLowerCase().includes(wanted)));
}
