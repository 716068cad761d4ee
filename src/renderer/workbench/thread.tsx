import { isUIThreadStateActive, type UIThreadState } from '@vorn/client-core/feed/ui-thread-state';
import { selectThreadTitle } from '@vorn/client-core/threads/thread-selectors';
import { Fragment, useState } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { useVornStore } from '../store/session/session-scope';
import { Button, Problem, TextBox, TextEditor } from './controls';
import { act, select, selectThreadState, send, useDesk, write } from './desk';
import { Prompt } from './prompt';
import { Queue } from './queue';
import { Transcript } from './transcript';

export function Thread({ threadId }: { threadId: string | null }) {
  return (
    <section className="flex min-w-0 grow flex-col gap-2 p-4">
      {threadId ? (
        <Fragment key={threadId}>
          <Header threadId={threadId} />
          <Transcript threadId={threadId} />
          <Activity threadId={threadId} />
          <Prompt threadId={threadId} />
          <Queue threadId={threadId} />
        </Fragment>
      ) : (
        <p className="grow">Write a message to start a thread.</p>
      )}
      <LastProblem />
      <Composer threadId={threadId} />
    </section>
  );
}

function Header({ threadId }: { threadId: string }) {
  const title = useVornStore((state) => selectThreadTitle(state, threadId));
  const [isRenaming, setRenaming] = useState(false);
  if (isRenaming) {
    const rename = (changed: string) => {
      setRenaming(false);
      return act().renameThread(threadId, changed);
    };
    return <TextEditor name="Title" text={title} onSave={rename} onCancel={() => setRenaming(false)} />;
  }
  const archive = async () => {
    const { applied } = await act().archiveThread(threadId);
    if (applied.includes(useDesk.getState().selected ?? '')) select(null);
  };
  return (
    <header className="flex gap-2">
      <h1 className="text-highlight grow truncate">{title}</h1>
      <Button name="Rename" onClick={() => setRenaming(true)} />
      <Button name="Archive" onClick={archive} />
    </header>
  );
}

function Activity({ threadId }: { threadId: string }) {
  const tokens = useDesk((desk) => desk.tokens.get(threadId));
  const activity = useVornStore(useShallow((state) => selectThreadState(state, threadId, tokens)));
  const isLost = useVornStore((state) => state.threadFeedConnected.get(threadId) === false);
  return (
    <div className="flex gap-2">
      <p role="status" aria-label="Activity" className="text-dim grow">
        {describe(activity)}
        {isLost && ', not connected'}
      </p>
      {isUIThreadStateActive(activity) && <Button name="Stop" onClick={() => act().cancelThread(threadId)} />}
    </div>
  );
}

function describe(activity: UIThreadState): string {
  switch (activity.type) {
    case 'stopped':
      return activity.threadStatus;
    case 'awaiting_user_input':
      return 'waiting for you';
    case 'awaiting_person':
      return `waiting for ${activity.ask.addressee}`;
    case 'running_tool_calls':
      return 'using tools';
    case 'inferencing':
      return `writing, ${activity.tokens} tokens`;
    case 'awaiting_api_response':
      return 'thinking';
  }
}

function LastProblem() {
  const problem = useDesk((desk) => desk.problem);
  return (
    problem && (
      <div className="flex gap-2">
        <Problem text={problem} />
        <Button name="Dismiss" onClick={() => useDesk.setState({ problem: null })} />
      </div>
    )
  );
}

function Composer({ threadId }: { threadId: string | null }) {
  const text = useDesk((desk) => desk.drafts.get(threadId) ?? '');
  return (
    <div className="flex gap-2">
      <TextBox name="Message" text={text} onChange={(changed) => write(threadId, changed)} onEnter={send} />
      <Button name="Send" onClick={send} />
    </div>
  );
}
