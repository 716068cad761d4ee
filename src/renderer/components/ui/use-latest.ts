import { useLayoutEffect, useRef } from 'react';

/** Returns the value, or the latest current one if this one is outdated. */
export function useLatest<Value>(value: Value, isCurrent: boolean): Value {
  const latest = useRef(value);
  useLayoutEffect(() => {
    if (isCurrent) latest.current = value;
  });
  return isCurrent ? value : latest.current;
}
