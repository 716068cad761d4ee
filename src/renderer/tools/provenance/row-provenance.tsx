import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { useMemo } from 'react';
import { useToolScope } from '../tool-scope';
import { singleDeviceProvenance, transferDeviceProvenance } from './provenance';
import { ProvenancePopover, TransferGlyphs } from './provenance-popover';

/** At the end of a row: "on" a device, or "from" one to another. */
export function RowProvenance({ tc }: { tc: ToolCallInfo }) {
  const { lookup } = useToolScope();
  const single = useMemo(() => singleDeviceProvenance(tc, lookup), [tc, lookup]);
  const transfer = useMemo(() => transferDeviceProvenance(tc, lookup), [tc, lookup]);
  if (!single && !transfer) return null;
  return (
    <span className="text-faint relative z-1 flex shrink-0 items-center gap-1.5">
      {single ? 'on' : 'from'}
      {single && <ProvenancePopover data={single} placement="below" />}
      {transfer && <TransferGlyphs data={transfer} placement="below" />}
    </span>
  );
}
