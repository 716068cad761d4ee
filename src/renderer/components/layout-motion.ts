import { useStore } from '../store/app-store';

/**
 * Returns the classes that animate the window's columns when they open and close. While the user drags an edge, there
 * is no animation: the columns follow the pointer.
 */
export const useLayoutMotion = () =>
  useStore((state) =>
    state.sidePanelResizing
      ? ''
      : 'duration-layout ease-layout transition-[width,margin,padding,background-color] motion-reduce:transition-none',
  );
