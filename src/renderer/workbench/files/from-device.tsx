import type { VDevice } from '@vorn/gateway-api/devices';
import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react';
import { Button } from '../../components/ui/button';
import { LoadingRow } from '../../components/ui/loading';
import { logHttpError } from '../../store/gateway/log-http-error';
import { Problem } from '../controls';
import { failureText } from './failure-text';

interface FromDeviceProps<Answer> {
  device: VDevice;
  /** Reads anew when it is another function. */
  read: (signal: AbortSignal) => Promise<Answer>;
  children: (answer: Answer) => ReactNode;
}

/** Shows what a device answers, once it does; else what keeps it from that. */
export function FromDevice<Answer>({ device, read, children }: FromDeviceProps<Answer>) {
  const [outcome, setOutcome] = useState<{ answer: Answer } | { error: unknown } | null>(null);
  const reading = useRef<AbortController>(null);
  const start = useCallback(async () => {
    reading.current?.abort();
    reading.current = new AbortController();
    const { signal } = reading.current;
    setOutcome(null);
    const next = await read(signal).then(
      (answer) => ({ answer }),
      (error) => ({ error }),
    );
    if (signal.aborted) return;
    if ('error' in next) logHttpError('files', next.error);
    setOutcome(next);
  }, [read]);
  useEffect(() => {
    void start();
    return () => reading.current?.abort();
  }, [start]);

  if (!outcome) return <LoadingRow label="Loading" />;
  if ('answer' in outcome) return children(outcome.answer);
  return (
    <div className="flex flex-col items-start gap-2 p-3">
      <Problem text={failureText(device, outcome.error, 'The gateway could not be reached. Try again.')} />
      <Button onClick={start}>Try again</Button>
    </div>
  );
}
