import { useEffect, useState } from 'react';

/** Returns true from the frame in which the value changes until `ms` later. */
export function useJustChanged(value: unknown, ms: number): boolean {
  const [change, setChange] = useState({ value, isRecent: false });
  if (value !== change.value) setChange({ value, isRecent: true });
  useEffect(() => {
    if (!change.isRecent) return;
    const timer = setTimeout(() => setChange({ ...change, isRecent: false }), ms);
    return () => clearTimeout(timer);
  }, [change, ms]);
  return change.isRecent;
}
