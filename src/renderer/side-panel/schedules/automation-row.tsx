import type { VAutomation } from '@vorn/gateway-api/automations';
import { CalendarCog } from 'lucide-react';
import { Spinner } from '../../components/ui/controls/spinner';
import { shimmerClass } from '../../components/ui/motion/loading';
import { useToday } from '../../components/ui/use-today';
import { WorkCard } from '../rows/work-card';
import { deadlineLabel } from './schedule-words';

interface AutomationRowProps {
  automation: VAutomation;
  onOpen(): void;
  onCancel(): void;
}

export function AutomationRow({ automation, onOpen, onCancel }: AutomationRowProps) {
  useToday();
  const isRunning = automation.runningJobHandle !== null;
  return (
    <WorkCard
      icon={isRunning ? <Spinner size={12} tone="spinner" /> : <CalendarCog size={13} />}
      title={automation.title}
      note={
        isRunning ? <span className={`text-dim ${shimmerClass()}`}>Running</span> : deadlineLabel(automation.nextRunAt)
      }
      cancel={{ label: 'Stop automation', onCancel }}
      onOpen={onOpen}
    />
  );
}
