import { useStore } from '../store/app-store';

/** The classes with which the window's columns open and close. While somebody drags an edge they follow the pointer. */
export const useLayoutMotion = () =>
  useStore((state) =>
    state.sidePanelResizing
      ? ''
      : 'duration-layout ease-layout transition-[width,margin,padding,background-color] motion-reduce:transition-none',
  );
