import { useRef } from 'react';

/** Makes something of what was made the last time, so that growing costs no more than what is new. */
export function useGrown<Made>(make: (before: Made | undefined) => Made): Made {
  const last = useRef<Made>(undefined);
  last.current = make(last.current);
  return last.current;
}
