/*
 * Chooses what fills the main area under the tab bar. An app view, when there is one, takes
 * precedence over the selected tab; a tab then shows its thread or an empty composer that starts
 * one.
 */
import { makeComposerKey } from '@vorn/gateway-api/composer-key';
import { useStore } from '../store/app-store';
import { selectedTab } from '../store/navigation/tab';
import { Composer } from './composer';
import { Inbox } from './inbox';
import { Settings } from './settings';
import { TabBar } from './tab-bar';
import { Thread } from './thread';

/** The view or the tab that the user is at. */
export function Surface() {
  const view = useStore((state) => state.appView);
  const tab = useStore(selectedTab);
  // The keys tie component state to the thread or tab: going from one thread to another mounts a
  // fresh Thread instead of reusing the last one's state.
  return (
    <div className="flex min-w-0 grow flex-col">
      <TabBar />
      <section className="flex min-h-0 grow flex-col gap-2 overflow-y-auto p-4">
        {view?.type === 'home' && <NewThread key="home" slot={makeComposerKey('home', null)} />}
        {view?.type === 'inbox' && <Inbox />}
        {view?.type === 'settings' && <Settings />}
        {!view && tab?.page.type === 'thread' && <Thread key={tab.page.id} threadId={tab.page.id} />}
        {!view && tab?.page.type === 'newThread' && (
          <NewThread key={tab.id} slot={makeComposerKey('newThread', tab.id)} workspaceId={tab.page.workspaceId} />
        )}
      </section>
    </div>
  );
}

/**
 * The same slot goes to the composer and to createThread, so both speak of the same draft. From
 * home there is no workspace id.
 */
function NewThread({ slot, workspaceId }: { slot: string; workspaceId?: string }) {
  return (
    <>
      <p className="grow">Write a message to start a thread.</p>
      <Composer slot={slot} onSend={(prompt) => useStore.getState().createThread(prompt, slot, workspaceId)} />
    </>
  );
}
