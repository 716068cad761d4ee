import { useState } from 'react';
import { Line } from '../../../gallery/line';
import { Button } from '../controls/button';
import { Dot, STATUS_DOT_CLASS } from '../dot';
import { formatAgo } from '../format-ago';
import { LinuxWindowClose } from '../window-close';
import { AnimatedChevron } from './animated-chevron';
import { AnimatedCollapse } from './animated-collapse';
import { LoadingRow, useShimmerSettle } from './loading';
import { StaggerIn } from './stagger-in';

export const title = 'State and motion';

export default function MotionSamples() {
  const [isOpen, setIsOpen] = useState(true);
  const [isLoading, setIsLoading] = useState(true);
  const shimmer = useShimmerSettle(isLoading);
  return (
    <>
      <LinuxWindowClose />
      <Line label="status">
        {(['success', 'warning', 'error', 'neutral'] as const).map((tone) => (
          <Dot key={tone} size="small" className={STATUS_DOT_CLASS[tone]} />
        ))}
        <span className="text-faint text-small">{formatAgo(Date.now() - 7_200_000)}</span>
      </Line>
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
        className="text-normal text-muted hover:text-highlight inline-flex items-center gap-1.5"
      >
        <AnimatedChevron open={isOpen} />
        Read 3 files
      </button>
      <AnimatedCollapse open={isOpen}>
        {['hold.ts', 'hold.test.ts', 'README.md'].map((name, index) => (
          <StaggerIn key={name} index={index}>
            <p className="text-small text-dim pl-4.5 font-mono">{name}</p>
          </StaggerIn>
        ))}
      </AnimatedCollapse>
      <Line>
        <span className={`text-normal text-muted ${shimmer}`}>Running the tests</span>
        <Button onClick={() => setIsLoading(!isLoading)}>{isLoading ? 'Finish' : 'Start'}</Button>
      </Line>
      <LoadingRow label="Loading history" className="" />
    </>
  );
}
