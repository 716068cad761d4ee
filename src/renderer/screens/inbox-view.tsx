import { Button } from '../components/ui/controls/button';
import { useStore } from '../store/app-store';
import { goToThread } from '../store/navigation/go-to-thread';
import { vornStore } from '../store/session/running-session';
import { useVornStore } from '../store/session/session-scope';

/** What other people's agents ask this user. */
export function InboxView() {
  const asks = useVornStore((state) => state.incomingAsks);
  const handOver = async (promptId: string) => {
    const threadId = await vornStore().getState().delegateAsk(promptId);
    if (threadId) await goToThread(threadId, useStore.getState);
  };
  return (
    <>
      <h1 className="text-highlight">Inbox</h1>
      {asks.length === 0 && <p>Nobody asks you anything.</p>}
      {asks.map(({ promptId, askerLabel, questions }) => (
        <div key={promptId} className="flex items-center gap-2">
          <p className="grow">
            {askerLabel}: {questions.map(({ question }) => question).join(' ')}
          </p>
          <Button onClick={() => handOver(promptId)}>Let my agent answer</Button>
        </div>
      ))}
    </>
  );
}
