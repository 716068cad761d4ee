import { useEffect, useState } from 'react';

/** Returns the current time in milliseconds. It is updated every second, but only while `isTicking`. */
export function useSecond(isTicking: boolean): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    if (!isTicking) return;
    setNow(Date.now());
    const timer = setInterval(() => setNow(Date.now()), 1000);
    return () => clearInterval(timer);
  }, [isTicking]);
  return now;
}
