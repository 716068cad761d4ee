import { isSameData } from '@vorn/client-core/store/same-data';
import { useRef } from 'react';

/**
 * For a selector that makes a new list or record on every call, like `selectWorkspaceGitTargets`: by itself, it would
 * have its screen drawn again for ever. Returns a selector whose result stays the same object until its data changes,
 * for any of the stores' hooks: `useVornStore(useStableSelector((state) => …))`.
 */
export function useStableSelector<State, Selected>(selector: (state: State) => Selected): (state: State) => Selected {
  const latest = useRef<{ selected: Selected }>(null);
  return (state) => {
    const selected = selector(state);
    if (!latest.current || !isSameData(latest.current.selected, selected)) latest.current = { selected };
    return latest.current.selected;
  };
}
