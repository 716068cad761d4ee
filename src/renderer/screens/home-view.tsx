import { makeComposerKey } from '@vorn/gateway-api/composer-key';
import { useStore } from '../store/app-store';
import { Composer } from '../workbench/composer';
import { Button } from '../workbench/controls';

const SLOT = makeComposerKey('home', null);

export function HomeView({ onFiles }: { onFiles: () => void }) {
  return (
    <section className="absolute inset-0 flex flex-col gap-2 p-4">
      <div className="grow">
        <p>Write a message to start a thread.</p>
        <Button name="Files" onClick={onFiles} />
      </div>
      <div className="below-toasts">
        <Composer slot={SLOT} isActive onSend={(prompt) => useStore.getState().createThread(prompt, SLOT)} />
      </div>
    </section>
  );
}
