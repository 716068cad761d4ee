import { ArrowRight } from 'lucide-react';
import { DEVICE_ICONS } from '../../components/ui/device-circles/device-icons';
import { Tooltip, type TooltipPlacement } from '../../components/ui/hover-details/tooltip';
import { formatLocal, type Provenance, type TransferProvenance } from './provenance';

interface ProvenancePopoverProps {
  data: Provenance;
  placement?: TooltipPlacement;
}

/** A device's icon. Pointing at it tells the device's name, the time and the model. */
export function ProvenancePopover({ data, placement = 'above' }: ProvenancePopoverProps) {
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

/** From one device to another. */
export function TransferGlyphs({ data, placement }: { data: TransferProvenance; placement?: TooltipPlacement }) {
  return (
    <>
      <ProvenancePopover data={data.source} placement={placement} />
      <ArrowRight size={10} className="shrink-0 opacity-60" />
      <ProvenancePopover data={data.destination} placement={placement} />
    </>
  );
}
