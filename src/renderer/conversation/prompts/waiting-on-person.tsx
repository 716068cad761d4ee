import type { OutgoingAsk } from '@vorn/client-core/prompts/pending-prompt';
import { Button } from '../../components/ui/controls/button';
import { KeyChip } from '../../components/ui/controls/key-chip';
import { Spinner } from '../../components/ui/controls/spinner';
import { isWriting } from '../../keys/focused';
import { useWindowKeys } from '../../keys/use-window-keys';
import { useSessionStore } from '../../store/session/session-scope';
import { PromptCard, useHasTextBelow } from './prompt-card';

interface WaitingOnPersonProps {
  ask: OutgoingAsk;
  isActive: boolean;
}

/** Says that the agent has asked somebody else, who answers in their own inbox. */
export function WaitingOnPerson({ ask: { threadId, addressee, questions }, isActive }: WaitingOnPersonProps) {
  const session = useSessionStore();
  const withdraw = () => void session.getState().withdrawAsk(threadId);
  useWindowKeys(
    'prompt',
    ({ key }) => {
      if (key !== 'Escape' || isWriting()) return false;
      withdraw();
      return true;
    },
    { enabled: isActive },
  );
  const hasTextBelow = useHasTextBelow();
  const question = questions[0]?.question;
  return (
    <PromptCard>
      <div className="flex items-center gap-3">
        <Spinner size={12} />
        <span className="min-w-0 flex-1">
          <span className="text-medium text-highlight block truncate font-medium">Waiting on {addressee}</span>
          {question && <span className="text-small text-faint block truncate">{question}</span>}
        </span>
        <Button onClick={withdraw}>Withdraw</Button>
      </div>
      {!hasTextBelow && (
        <p className="text-small text-faint flex items-center gap-1.5 pt-2.5 pl-6">
          <KeyChip>esc</KeyChip> to withdraw the question
        </p>
      )}
    </PromptCard>
  );
}
