import { useRef } from 'react';

/** Hands `make` its last result, so that a text that grows costs no more than what is new. */
export function useGrown<Made>(make: (before: Made | undefined) => Made): Made {
  const last = useRef<Made>(undefined);
  last.current = make(last.current);
  return last.current;
}
