import { counted } from '@vorn/client-core/text/counted';
import { Calendar, CalendarSync, Terminal } from 'lucide-react';
import { useState } from 'react';
import { Button } from '../../components/ui/controls/button';
import { Line } from '../../gallery/line';
import { ComposerChip } from './composer-chip';

export const title = 'Chips under the composer';

const LABELS = ['9:59', '2h 5m', ''];

export default function FrameSamples() {
  const [jobCount, setJobCount] = useState(1);
  const [time, setTime] = useState(0);
  const jobs = counted(jobCount, 'job');
  const openNothing = () => {};
  return (
    <>
      <div className="flex h-11 w-full items-center justify-center">
        <ComposerChip
          show={time < LABELS.length}
          contentKey={String(time)}
          icon={time === 1 ? CalendarSync : Calendar}
          ariaLabel={LABELS[time] ? `Timer goes off in ${LABELS[time]}` : 'Automation running'}
          onClick={openNothing}
        >
          {LABELS[time]}
          {time === 1 && (
            <span aria-hidden="true" className="text-faint">
              +2
            </span>
          )}
        </ComposerChip>
        <ComposerChip show={jobCount > 0} icon={Terminal} ariaLabel={`${jobs} running`} onClick={openNothing}>
          {jobs}
        </ComposerChip>
      </div>
      <Line>
        <Button disabled={jobCount === 0} onClick={() => setJobCount(jobCount - 1)}>
          One job less
        </Button>
        <Button onClick={() => setJobCount(jobCount + 1)}>One more</Button>
        <Button onClick={() => setTime((time + 1) % 4)}>Next timer</Button>
      </Line>
    </>
  );
}
