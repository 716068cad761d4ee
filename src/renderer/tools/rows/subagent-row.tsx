import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { firstText } from '../first-text';
import { useToolScope } from '../tool-scope';
import { OpenInPanelRow, wordsFor } from './open-in-panel-row';

/** The call that started a subagent. A click opens the subagent's transcript. */
export function SubagentRow({ tc }: { tc: ToolCallInfo }) {
  const { openInPanel } = useToolScope();
  const { detail, ...look } = wordsFor(tc);
  const childId = tc.resultMetadata?.type === 'spawn_agent' ? tc.resultMetadata.childThreadId : null;
  const { query, title, name } = tc.args;
  const tabTitle = firstText(query, title, name) ?? 'Subagent';
  return (
    <OpenInPanelRow
      tc={tc}
      {...look}
      pill={detail}
      ariaLabel={detail ? `Show ${detail}` : undefined}
      onOpen={childId === null ? undefined : () => openInPanel({ kind: 'subagent', childId }, tabTitle)}
    />
  );
}
