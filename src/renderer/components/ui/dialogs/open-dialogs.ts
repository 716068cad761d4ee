import { useLayoutEffect } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';

const openDialogs = createStore(() => ({ count: 0 }));

const count = (by: number) => openDialogs.setState((before) => ({ count: before.count + by }));

/** Called by each dialog, which is open for as long as it is mounted. */
export function useCountedDialog() {
  useLayoutEffect(() => {
    count(1);
    return () => count(-1);
  }, []);
}

export const useIsDialogOpen = () => useStore(openDialogs, (state) => state.count > 0);
