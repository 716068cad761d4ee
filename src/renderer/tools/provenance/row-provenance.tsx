import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { useCallProvenance } from './provenance';
import { ProvenanceGlyphs } from './provenance-popover';

/**
 * The end of a row: "on" and a device, or "from" one device to another. In a narrow side panel it gives way to what was
 * done.
 */
export function RowProvenance({ tc }: { tc: ToolCallInfo }) {
  const provenance = useCallProvenance(tc);
  if (!provenance.single && !provenance.transfer) return null;
  return (
    <span className="text-faint relative z-1 flex shrink-0 items-center gap-1.5 @max-[300px]/conversation:hidden">
      {provenance.single ? 'on' : 'from'}
      <ProvenanceGlyphs {...provenance} placement="below" />
    </span>
  );
}
