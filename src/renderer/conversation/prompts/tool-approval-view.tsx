import type { PendingPrompt } from '@vorn/client-core/prompts/pending-prompt';
import { useRef, useState } from 'react';
import { isBare, isControlFocused, isNothingFocused } from '../../keys/focused';
import { useWindowKeys } from '../../keys/use-window-keys';
import { useStore } from '../../store/app-store';
import { useSessionStore } from '../../store/session/session-scope';
import { approvalDeviceProvenance, approvalTransferProvenance } from '../../tools/provenance/provenance';
import { useToolScope } from '../../tools/tool-scope';
import { ToolApprovalCard } from './approvals-by-tool';
import type { PromptViewProps } from './prompt-view';
import { useLinkedPaths } from './use-linked-paths';

/** How long "Allow" waits before it is sent. Until then the user sees the choice, and can still deny. */
const ALLOW_DELAY_MS = 300;

type ToolApprovalPrompt = Extract<PendingPrompt, { kind: 'tool_approval' }>;

/** Asks the user's consent to one or more tool calls. One answer is for all of them. */
export function ToolApprovalView({ prompt, isActive }: PromptViewProps<ToolApprovalPrompt>) {
  const { threadId, promptId, tools } = prompt;
  const session = useSessionStore();
  const { lookup } = useToolScope();
  const [index, setIndex] = useState(0);
  const [isAllowed, setIsAllowed] = useState(false);
  const linksOf = useLinkedPaths(prompt);
  const allowing = useRef<ReturnType<typeof setTimeout>>(undefined);
  const tool = tools[index];

  const allow = () => {
    if (isAllowed) return;
    setIsAllowed(true);
    allowing.current = setTimeout(() => {
      const { pendingPromptsByThread, respondToToolApproval } = session.getState();
      if (pendingPromptsByThread.get(threadId)?.promptId === promptId) void respondToToolApproval(threadId, 'allow');
    }, ALLOW_DELAY_MS);
  };
  const deny = () => {
    clearTimeout(allowing.current); // else a denial that fails would be followed by "Allow"
    void session.getState().respondToToolApproval(threadId, 'deny', { cancel: true });
  };
  const close = () => {
    clearTimeout(allowing.current);
    void useStore.getState().cancelPrompt();
  };
  const back = index > 0 ? () => setIndex(index - 1) : undefined;
  const forward = index < tools.length - 1 ? () => setIndex(index + 1) : undefined;

  useWindowKeys(
    'prompt',
    (event) => {
      const { key } = event;
      if (key === 'Escape') deny();
      else if (isControlFocused() || event.repeat || !isBare(event)) return false;
      else if ((key === 'Backspace' || key === 'ArrowLeft') && back) back();
      else if (key === 'ArrowRight' && forward) forward();
      else if (key === '1' || (key === 'Enter' && isNothingFocused())) allow();
      else if (key === '2') deny();
      else return false;
      return true;
    },
    { enabled: isActive },
  );

  if (!tool) return null;
  return (
    <ToolApprovalCard
      tool={tool}
      links={linksOf(tool)}
      provenance={approvalDeviceProvenance(tool, lookup)}
      transferProvenance={approvalTransferProvenance(tool, lookup)}
      onAllow={allow}
      onDeny={deny}
      onCancel={close}
      isAllowSelected={isAllowed}
      steps={tools.length > 1 ? { index, count: tools.length, onBack: back, onForward: forward } : undefined}
    />
  );
}
