import type { VThread } from '@vorn/gateway-api/thread';
import { useStore } from '../../store/app-store';
import { SelectionActionBar } from './selection-action-bar';
import { type PrimaryAction, useSelectionActions } from './use-selection-actions';

interface ThreadSelectionProps extends PrimaryAction {
  /** All that the page has, whatever a search shows of them. */
  threads: readonly VThread[];
}

/** The bar of a page on which threads are ticked. */
export function ThreadSelection({ threads, ...primary }: ThreadSelectionProps) {
  const count = useStore((state) => state.checkedThreadIds.size);
  const { actions, confirmModal } = useSelectionActions(primary, threads);
  return (
    <>
      <SelectionActionBar count={count} actions={actions} onClear={useStore.getState().clearCheckedThreads} />
      {confirmModal}
    </>
  );
}
