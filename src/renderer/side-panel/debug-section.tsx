import { threadDebugMetrics } from '@vorn/client-core/account/costs-slice';
import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import { type ReactNode, useMemo } from 'react';
import { CopyableId } from '../components/copyable-id';
import { formatCost, formatTokens } from '../components/cost-text';
import { useVornStore } from '../store/session/session-scope';

/** Shows developers of the agent how many calls of models the thread took, and what they cost. */
export function DebugSection({ threadId }: { threadId: string }) {
  const costs = useVornStore((state) => state.costsByThread);
  const messages = useVornStore((state) => findThreadById(state, threadId)?.messageCount ?? 0);
  const metrics = useMemo(() => threadDebugMetrics(costs, threadId), [costs, threadId]);
  const { total, calls, compactions, inputTokens, outputTokens, cacheReadTokens, cacheWriteTokens, models } = metrics;
  return (
    <div className="flex flex-col gap-4 px-3 py-1">
      <Group>
        <Row label="Trace id">
          <CopyableId value={threadId} label="Copy trace id" className="text-small text-dim truncate" />
        </Row>
        <Row label="Messages">{messages}</Row>
        <Row label="LLM calls">{calls}</Row>
        <Row label="Compactions">{compactions}</Row>
        <Row label="Tokens in / out">{`${formatTokens(inputTokens)} / ${formatTokens(outputTokens)}`}</Row>
        <Row label="Cache read / write">{`${formatTokens(cacheReadTokens)} / ${formatTokens(cacheWriteTokens)}`}</Row>
        <Row label="Total cost">{formatCost(total)}</Row>
      </Group>
      {models.length > 0 && (
        <Group title={models.length === 1 ? 'Model' : 'Models'}>
          {models.map((model) => (
            <Row key={model} label={model} />
          ))}
        </Group>
      )}
    </div>
  );
}

const Group = ({ title, children }: { title?: string; children: ReactNode }) => (
  <div>
    {title && <p className="text-small text-dim pb-1">{title}</p>}
    {children}
  </div>
);

const Row = ({ label, children }: { label: string; children?: ReactNode }) => (
  <div className="text-normal flex h-6 items-center gap-3">
    <span className="text-muted min-w-0 truncate">{label}</span>
    {children !== undefined && <Value>{children}</Value>}
  </div>
);

const Value = ({ children }: { children: ReactNode }) => (
  <span className="text-dim ml-auto flex min-w-0 tabular-nums">{children}</span>
);
