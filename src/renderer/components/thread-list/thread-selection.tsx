import type { VThread } from '@vorn/gateway-api/thread';
import { useStore } from '../../store/app-store';
import { SelectionActionBar } from './selection-action-bar';
import { type PrimaryAction, useSelectionActions } from './use-selection-actions';

interface ThreadSelectionProps extends PrimaryAction {
  /** All threads of the page, even those that a search hides. */
  threads: readonly VThread[];
}

/** The bar for the ticked threads of a page. */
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
