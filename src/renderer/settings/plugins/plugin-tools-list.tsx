import { useState } from 'react';
import { CountedTitle } from './counted-title';
import { TextToggle } from './text-toggle';

const TOOLS_COLLAPSED_LIMIT = 8;
const PLACEHOLDER_WIDTHS = [92, 124, 76, 108, 88, 64];
const PILL = 'bg-surface-active h-pill rounded-full';

interface PluginToolsListProps {
  /** The known names. There may be more tools. */
  tools: readonly string[];
  total: number;
  loading: boolean;
}

export function PluginToolsList({ tools, total, loading }: PluginToolsListProps) {
  const [isExpanded, setIsExpanded] = useState(false);
  if (!loading && tools.length === 0) return null;
  const shown = isExpanded ? tools : tools.slice(0, TOOLS_COLLAPSED_LIMIT);
  return (
    <div>
      <CountedTitle count={loading ? null : total}>Tools</CountedTitle>
      <div className="flex flex-wrap items-center gap-1.5">
        {loading
          ? PLACEHOLDER_WIDTHS.map((width) => <span key={width} style={{ width }} className={`pulse ${PILL}`} />)
          : shown.map((name, index) => (
              <span
                // biome-ignore lint/suspicious/noArrayIndexKey: a server may name two tools alike
                key={index}
                className={`text-small text-muted max-w-full truncate px-2.5 font-mono leading-6 ${PILL}`}
              >
                {name}
              </span>
            ))}
        {isExpanded && total > tools.length && (
          <span className={`text-small text-faint px-2.5 leading-6 ${PILL}`}>…</span>
        )}
        {tools.length > TOOLS_COLLAPSED_LIMIT && (
          <TextToggle isOn={isExpanded} onChange={setIsExpanded} className="px-1.5">
            +{total - TOOLS_COLLAPSED_LIMIT} more
          </TextToggle>
        )}
      </div>
    </div>
  );
}
