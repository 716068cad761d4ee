import { errorMessage } from '@vorn/gateway-api/http-error';
import { classifyDeviceFsError, LocalDispatchError } from '@vorn/toolbox-protocol/device-failure';
import { useEffect, useState } from 'react';
import { logHttpError } from '../store/gateway/log-http-error';

/** What a device says, or why it says nothing. Null until one of them is known. Asks anew when `ask` is another function. */
export function useDeviceAnswer<Answer>(ask: () => Promise<Answer>): { answer: Answer } | { problem: string } | null {
  const [outcome, setOutcome] = useState<{ answer: Answer } | { problem: string } | null>(null);
  useEffect(() => {
    let isWanted = true;
    setOutcome(null);
    void ask()
      .then(
        (answer) => ({ answer }),
        (error) => ({ problem: deviceFailureText(error) }),
      )
      .then((next) => isWanted && setOutcome(next));
    return () => {
      isWanted = false;
    };
  }, [ask]);
  return outcome;
}

/** For any error that an operation on a device ends with. */
export function deviceFailureText(error: unknown): string {
  logHttpError('files', error);
  if (classifyDeviceFsError(error) === 'offline') return 'This device is offline.';
  if (error instanceof LocalDispatchError && error.refusal) return error.refusal;
  return errorMessage(error, 'That did not work. Try again.');
}
