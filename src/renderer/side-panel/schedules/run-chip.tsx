import type { VJob } from '@vorn/gateway-api/jobs';
import { ChevronRight, type LucideIcon, Terminal } from 'lucide-react';
import { useCallback, useState } from 'react';
import { Spinner } from '../../components/ui/controls/spinner';
import { Tooltip } from '../../components/ui/hover-details/tooltip';
import { LongText } from '../../components/ui/long-text';
import { AnimatedChevron } from '../../components/ui/motion/animated-chevron';
import { AnimatedCollapse } from '../../components/ui/motion/animated-collapse';
import { shimmerClass } from '../../components/ui/motion/loading';
import { LineOfText } from '../../composer/line-of-text';
import { JobElapsed } from '../rows/job-elapsed';

type RunningJob = Pick<VJob, 'startedAt' | 'endedAt'> | null;

interface RunChipProps {
  command: string;
  running: boolean;
  /** The run that is under way, once it is known. */
  runningJob: RunningJob;
  onOpenRun: (() => void) | null;
  deviceName: string;
  DeviceIcon: LucideIcon;
}

/** Shows the command of an automation. If it is cut off, it can be unfolded. */
export function RunChip({ command, running, runningJob, onOpenRun, deviceName, DeviceIcon }: RunChipProps) {
  const [isExpanded, setIsExpanded] = useState(false);
  const [isCut, setIsCut] = useState(false);
  const measure = useCallback((line: HTMLElement | null) => {
    if (!line) return;
    const look = () => setIsCut(line.scrollWidth > line.clientWidth);
    look();
    const observer = new ResizeObserver(look);
    observer.observe(line);
    return () => observer.disconnect();
  }, []);
  const isExpandable = isCut || isExpanded;
  return (
    <div
      className={`border-line bg-surface-job rounded-card duration-hover border pb-1 transition-colors ${isExpandable && !running ? 'hover:border-line-strong' : ''}`}
    >
      <div className="relative flex gap-2 px-3 pt-2 pb-1">
        {isExpandable && (
          <button
            type="button"
            aria-expanded={isExpanded}
            aria-label={isExpanded ? 'Collapse command' : 'Show full command'}
            onClick={() => setIsExpanded(!isExpanded)}
            className={`rounded-card absolute -inset-x-px -top-px z-1 ${running ? 'bottom-0' : '-bottom-1.25'}`}
          />
        )}
        <span className="text-dim flex h-4.5 w-4 shrink-0 items-center justify-center">
          {running ? <Spinner size={12} tone="spinner" /> : <Terminal size={14} />}
        </span>
        <code className="text-small text-primary flex min-w-0 flex-1 font-mono leading-4.5">
          {isExpanded ? <LongText text={command} /> : <LineOfText ref={measure} text={command} />}
        </code>
        <span className="text-dim relative z-1 flex h-4.5 shrink-0 items-center">
          <Tooltip message={deviceName}>
            <DeviceIcon size={14} role="img" aria-label={deviceName} />
          </Tooltip>
        </span>
        {isExpandable && (
          <span className="text-dim flex h-4.5 shrink-0 items-center">
            <AnimatedChevron open={isExpanded} size={11} closedRotation={90} openRotation={270} />
          </span>
        )}
      </div>
      <AnimatedCollapse open={running}>
        <RunStatusLine runningJob={runningJob} onOpenRun={runningJob && onOpenRun} />
      </AnimatedCollapse>
    </div>
  );
}

function RunStatusLine({ runningJob, onOpenRun }: Pick<RunChipProps, 'runningJob' | 'onOpenRun'>) {
  const words = (
    <span className={shimmerClass()}>
      Running
      {runningJob && (
        <>
          {' · '}
          <JobElapsed {...runningJob} />
        </>
      )}
    </span>
  );
  const look = 'text-small text-dim flex w-full items-center gap-1 pr-3 pb-1 pl-9';
  if (!onOpenRun) return <div className={look}>{words}</div>;
  return (
    <button type="button" onClick={onOpenRun} className={`${look} group hover:text-highlight rounded-card`}>
      {words}
      <ChevronRight size={11} className="opacity-60 group-hover:opacity-100" />
    </button>
  );
}
