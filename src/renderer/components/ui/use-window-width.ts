import { useSyncExternalStore } from 'react';

export const useWindowWidth = () => useSyncExternalStore(followWindow, () => innerWidth);

function followWindow(onChange: () => void) {
  addEventListener('resize', onChange);
  return () => removeEventListener('resize', onChange);
}
