import type { ReactNode } from 'react';
import { Problem } from './problem';
import { useDeviceAnswer } from './use-device-answer';

interface FromDeviceProps<Answer> {
  /** Reads anew when it is another function. */
  read: () => Promise<Answer>;
  children: (answer: Answer) => ReactNode;
}

/** Shows what a device answers, once it does; else what keeps it from that. */
export function FromDevice<Answer>({ read, children }: FromDeviceProps<Answer>) {
  const outcome = useDeviceAnswer(read);
  if (!outcome) return <p role="status">Loading …</p>;
  return 'answer' in outcome ? children(outcome.answer) : <Problem text={outcome.problem} />;
}
