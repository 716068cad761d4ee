import { ArrowRight } from 'lucide-react';
import { DEVICE_ICONS } from '../../components/ui/device-circles/device-icons';
import { Tooltip, type TooltipPlacement } from '../../components/ui/hover-details/tooltip';
import { keepDate } from '../../components/ui/revealed-text';
import type { CallProvenance, Provenance } from './provenance';

interface ProvenancePopoverProps {
  data: Provenance;
  placement?: TooltipPlacement;
}

/** A device's icon, whose tooltip has the device's name, the time and the model. */
function ProvenancePopover({ data, placement = 'above' }: ProvenancePopoverProps) {
  const { deviceName, deviceKind, timestamp, modelName } = data;
  const Icon = DEVICE_ICONS[deviceKind];
  const time = formatLocal(timestamp);
  const runs = timestamp === null ? 'Tool will run' : 'Tool ran';
  return (
    <Tooltip
      placement={placement}
      gap={6}
      message={
        <span className="text-muted py-0.5 whitespace-nowrap">
          <span className="text-highlight block">{deviceName}</span>
          <span className="block tabular-nums">{time}</span>
          {modelName}
        </span>
      }
    >
      <span
        role="img"
        aria-label={`${runs} on ${deviceName}${timestamp === null ? '' : ` at ${time}`} using ${modelName}`}
        className="hover:text-highlight duration-hover transition-colors"
      >
        <Icon size={14} strokeWidth={2} />
      </span>
    </Tooltip>
  );
}

let formatter: Intl.DateTimeFormat | undefined;

/** When a call ran, in the user's time and language. */
function formatLocal(timestamp: string | null): string {
  if (timestamp === null) return 'Pending';
  const date = new Date(timestamp);
  if (Number.isNaN(date.getTime())) return 'Unknown';
  formatter ??= new Intl.DateTimeFormat(undefined, {
    year: 'numeric',
    month: 'short',
    day: 'numeric',
    hour: 'numeric',
    minute: '2-digit',
    hour12: true,
  });
  return keepDate(formatter.format(date));
}

interface ProvenanceGlyphsProps extends CallProvenance {
  placement?: TooltipPlacement;
}

/** The icon of the device on which a call ran. For a transfer, the icons of both devices with an arrow between them. */
export function ProvenanceGlyphs({ single, transfer, placement }: ProvenanceGlyphsProps) {
  if (!transfer) return single && <ProvenancePopover data={single} placement={placement} />;
  return (
    <>
      <ProvenancePopover data={transfer.source} placement={placement} />
      <ArrowRight size={10} className="shrink-0 opacity-60" />
      <ProvenancePopover data={transfer.destination} placement={placement} />
    </>
  );
}

/** The devices of a call, in the corner of a box that shows what the call does. */
export function ProvenancePill({ className, ...provenance }: CallProvenance & { className: string }) {
  const { single, transfer } = provenance;
  if (!single && !transfer) return null;
  return (
    <span
      className={`bg-popover-bg text-muted border-line-faint absolute right-2 flex h-6 min-w-6 items-center justify-center gap-1 rounded-full border ${transfer ? 'px-1.5' : ''} ${className}`}
    >
      <ProvenanceGlyphs {...provenance} />
    </span>
  );
}
