import type { VDevice } from '@vorn/gateway-api/devices';
import { useState } from 'react';
import { logHttpError } from '../../store/gateway/log-http-error';
import { failureText } from './failure-text';

const UNANSWERED = 'No answer came: this may have been done or not. Reload to see.';

/** Makes changes on a device, one at a time. `unanswered` says what to do when nobody knows whether one was made. */
export function useChange(device: VDevice, unanswered = UNANSWERED) {
  const [isBusy, setIsBusy] = useState(false);
  const [problem, setProblem] = useState<string | null>(null);
  /** `make` answers why the device did not do it, or null when it did. */
  const change = async (make: () => Promise<string | null>) => {
    setIsBusy(true);
    setProblem(null);
    try {
      setProblem(await make());
    } catch (error) {
      logHttpError('files', error);
      setProblem(failureText(device, error, unanswered));
    }
    setIsBusy(false);
  };
  return { isBusy, problem, change };
}
