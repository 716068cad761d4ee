import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isToolRunning } from '@vorn/client-core/feed/tool-call-state';
import { Maximize2 } from 'lucide-react';
import { MonoPill } from '../../components/ui/controls/mono-pill';
import { describeCall, phraseFor } from '../describe-tool';
import type { ToolIcon } from '../minor-tool-icons';
import { minorToolIcon } from '../minor-tool-icons';
import { RowProvenance } from '../provenance/row-provenance';
import { RowIconSlot, Verb } from './tool-line';

interface OpenInPanelRowProps {
  tc: ToolCallInfo;
  icon: ToolIcon;
  label: string;
  pill?: string | null;
  ariaLabel?: string;
  /** Missing while there is nothing to open. */
  onOpen?: () => void;
}

/** A line that opens something beside the thread. Under the pointer, its icon shows that. */
export function OpenInPanelRow({ tc, icon: Icon, label, pill, ariaLabel, onOpen }: OpenInPanelRowProps) {
  return (
    <div className={`text-normal h-tool-row relative flex min-w-0 items-center gap-1.5 ${onOpen ? 'group/open' : ''}`}>
      <button
        type="button"
        disabled={!onOpen}
        aria-label={ariaLabel}
        onClick={onOpen}
        // The button's area covers the whole line, apart from what lies above it.
        className="rounded-small flex min-w-0 items-center gap-1.5 after:absolute after:inset-0"
      >
        <RowIconSlot className="grid! *:col-start-1 *:row-start-1 *:justify-self-center">
          <Icon size={14} strokeWidth={2} className="duration-hover transition-opacity group-hover/open:opacity-0" />
          {onOpen && (
            <Maximize2
              size={13}
              className="text-highlight duration-hover opacity-0 transition-opacity group-hover/open:opacity-100"
            />
          )}
        </RowIconSlot>
        <Verb isRunning={isToolRunning(tc)}>{label}</Verb>
        {pill && <MonoPill className="group-hover/open:text-highlight">{pill}</MonoPill>}
      </button>
      <RowProvenance tc={tc} />
    </div>
  );
}

/** Returns the icon and words that the tables have for a call. */
export function wordsFor(tc: ToolCallInfo) {
  const descriptor = describeCall(tc);
  return {
    icon: minorToolIcon(tc),
    label: phraseFor(tc, descriptor.category),
    detail: descriptor.tier === 'memory' ? null : descriptor.detail(tc),
  };
}

export const pillFor = (pill: string | null) => ({ pill, ariaLabel: pill ? `Open ${pill}` : undefined });
