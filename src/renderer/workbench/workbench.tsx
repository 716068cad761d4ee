import { selectThreadUnread } from '@vorn/client-core/notifications/notifications-slice';
import { selectLiveThreadsByRecency } from '@vorn/client-core/threads/thread-selectors';
import type { VThread } from '@vorn/gateway-api/thread';
import { memo, useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { FindBar } from '../components/ui/find-in-page/find-bar';
import { WINDOW_CLOSE_AREA_PX } from '../components/ui/window-close';
import { SessionMarkdownSources } from '../store/markdown-sources';
import { type PolicyBricks, policyBricks } from '../store/session/policy-bricks';
import { SessionScope, useSessionStore, useVornStore } from '../store/session/session-scope';
import { Button, Problem } from './controls';
import { followDesktop, followSession, select, useDesk } from './desk';
import { Files } from './files/files';
import { signIn, signOut, useSignIn } from './session';
import { Thread } from './thread';

/** Scaffolding until the real screens stand: all that can be done with threads, in plain text and buttons. */
export function Workbench() {
  const { state, problem } = useSignIn();
  const lock = useStore(policyBricks, lockReason);
  if (state === 'signed-in' && !lock) {
    return (
      <SessionScope>
        <SessionMarkdownSources>
          <Desk />
        </SessionMarkdownSources>
      </SessionScope>
    );
  }
  return (
    <main className="flex h-screen flex-col items-center justify-center gap-3">
      <Problem text={lock ?? problem} />
      {lock && <Button name="Sign out" onClick={() => signOut()} />}
      {!lock && state === 'signed-out' && <Button name="Sign in" onClick={signIn} />}
      {!lock && state === 'signing-in' && (
        <>
          <p role="status">Go on in your browser.</p>
          <Button name="Cancel" onClick={() => desktopBridge.cancelPkceLogin()} />
        </>
      )}
    </main>
  );
}

function lockReason({ clientLockout, accountDisabled }: PolicyBricks) {
  if (clientLockout) return 'The gateway no longer supports this version of Vorn.';
  return accountDisabled ? 'Your account is disabled.' : null;
}

function Desk() {
  const store = useSessionStore();
  const selected = useDesk((desk) => desk.selected);
  const [isInFiles, setIsInFiles] = useState(false);
  useEffect(() => followSession(store), [store]);
  const openFiles = () => {
    select(null); // what comes in there meanwhile is unread
    setIsInFiles(true);
  };
  return (
    <main className="flex h-screen" style={{ paddingRight: WINDOW_CLOSE_AREA_PX }}>
      {isInFiles ? (
        <Files onClose={() => setIsInFiles(false)} />
      ) : (
        <>
          <Threads selected={selected} onFiles={openFiles} />
          <Thread threadId={selected} />
        </>
      )}
      <FindBar />
    </main>
  );
}

function Threads({ selected, onFiles }: { selected: string | null; onFiles: () => void }) {
  const threads = useVornStore(selectLiveThreadsByRecency);
  const areSynced = useVornStore((state) => state.threadsSynced);
  const connection = useVornStore((state) => state.statusMessage);
  useEffect(followDesktop, []); // not while a file is open, whose text would be lost
  return (
    <nav className="bg-surface-chrome flex w-72 flex-col gap-2 p-2">
      <Button name="New thread" onClick={() => select(null)} />
      <Button name="Files" onClick={onFiles} />
      {connection && <p role="status">{connection}</p>}
      <ul aria-label="Threads" className="flex-1 overflow-y-auto">
        {threads.map((thread) => (
          <ThreadItem key={thread.id} thread={thread} isSelected={thread.id === selected} />
        ))}
      </ul>
      {threads.length === 0 && <p>{areSynced ? 'No threads yet.' : 'Loading …'}</p>}
      <Button name="Sign out" onClick={() => signOut()} />
    </nav>
  );
}

const ThreadItem = memo(function ThreadItem({ thread, isSelected }: { thread: VThread; isSelected: boolean }) {
  const isUnread = useVornStore((state) => selectThreadUnread(state, thread.id));
  return (
    <li className="flex gap-2">
      <button
        type="button"
        aria-current={isSelected}
        className="aria-[current=true]:text-highlight grow truncate text-left aria-[current=true]:underline"
        onClick={() => select(thread.id)}
      >
        {thread.title || 'Untitled'}
      </button>
      {isUnread && (
        <span role="img" aria-label="Unread">
          •
        </span>
      )}
      <span className="text-faint">{thread.status}</span>
    </li>
  );
});
