import { useStore } from '../../store/app-store';
import { SelectionActionBar } from './selection-action-bar';
import { type PrimaryAction, useSelectionActions } from './use-selection-actions';

/** The bar for the ticked threads of a page. */
export function ThreadSelection(primary: PrimaryAction) {
  const count = useStore((state) => state.checkedThreadIds.size);
  const { actions, confirmModal } = useSelectionActions(primary);
  return (
    <>
      <SelectionActionBar count={count} actions={actions} onClear={useStore.getState().clearCheckedThreads} />
      {confirmModal}
    </>
  );
}
