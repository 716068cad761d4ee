import { errorMessage } from '@vorn/gateway-api/http-error';
import { classifyDeviceFsError, LocalDispatchError } from '@vorn/toolbox-protocol/device-failure';
import { type ReactNode, useEffect, useState } from 'react';
import { logHttpError } from '../../store/gateway/log-http-error';
import { Problem } from '../controls';

interface FromDeviceProps<Answer> {
  /** Reads anew when it is another function. */
  read: () => Promise<Answer>;
  children: (answer: Answer) => ReactNode;
}

/** Shows what a device answers, once it does; else what keeps it from that. */
export function FromDevice<Answer>({ read, children }: FromDeviceProps<Answer>) {
  const [outcome, setOutcome] = useState<{ answer: Answer } | { problem: string } | null>(null);
  useEffect(() => {
    let isWanted = true;
    setOutcome(null);
    void read()
      .then(
        (answer) => ({ answer }),
        (error) => ({ problem: failureText(error) }),
      )
      .then((next) => isWanted && setOutcome(next));
    return () => {
      isWanted = false;
    };
  }, [read]);
  if (!outcome) return <p role="status">Loading …</p>;
  return 'answer' in outcome ? children(outcome.answer) : <Problem text={outcome.problem} />;
}

/** For any error that an operation on a device ends with. */
export function failureText(error: unknown): string {
  logHttpError('files', error);
  if (classifyDeviceFsError(error) === 'offline') return 'This device is offline.';
  if (error instanceof LocalDispatchError && error.refusal) return error.refusal;
  return errorMessage(error, 'That did not work. Try again.');
}
