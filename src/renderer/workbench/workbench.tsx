import { type KeyboardEvent, useState } from 'react';
import { select, send, signIn, signOut, useWorkbench } from './store';

/** Scaffolding until the real screens stand: threads as a list, one as text, and a box that sends. */
export function Workbench() {
  const session = useWorkbench((state) => state.session);
  const problem = useWorkbench((state) => state.problem);
  if (session === 'signed-in') {
    return (
      <main className="flex h-screen">
        <Threads problem={problem} />
        <Thread />
      </main>
    );
  }
  return (
    <main className="flex h-screen flex-col items-center justify-center gap-3">
      <Problem text={problem} />
      {session === 'signed-out' && <Button name="Sign in" onClick={signIn} />}
      {session === 'signing-in' && (
        <>
          <p role="status">Go on in your browser.</p>
          <Button name="Cancel" onClick={() => desktopBridge.cancelPkceLogin()} />
        </>
      )}
    </main>
  );
}

function Threads({ problem }: { problem: string | null }) {
  const threads = useWorkbench((state) => state.threads);
  const selected = useWorkbench((state) => state.selected);
  return (
    <nav className="bg-surface-chrome flex w-72 flex-col gap-2 p-2">
      <Button name="New thread" onClick={() => select(null)} />
      <Problem text={problem} />
      <ul aria-label="Threads" className="grow overflow-y-auto">
        {threads?.map((thread) => (
          <li key={thread.id} className="flex gap-2">
            <button
              type="button"
              aria-current={thread.id === selected}
              className="aria-[current=true]:text-highlight grow truncate text-left aria-[current=true]:underline"
              onClick={() => select(thread.id)}
            >
              {thread.title ?? thread.prompt}
            </button>
            <span className="text-faint">{thread.status}</span>
          </li>
        ))}
      </ul>
      {threads === null && !problem && <p role="status">Loading …</p>}
      {threads?.length === 0 && <p>No threads yet.</p>}
      <Button name="Sign out" onClick={() => signOut()} />
    </nav>
  );
}

function Thread() {
  const selected = useWorkbench((state) => state.selected);
  const { lines, problem } = useWorkbench((state) => state.view);
  return (
    <section className="flex min-w-0 grow flex-col gap-2 p-4">
      {/* Laid out from the end, the browser keeps the newest text in view until the reader scrolls away from it. */}
      <div className="flex min-h-0 grow flex-col-reverse overflow-y-auto">
        <div role="log" aria-label="Transcript" className="mb-auto">
          {lines?.map((line) => (
            <p key={line.id} className="wrap-anywhere whitespace-pre-wrap">
              <b>{line.from}:</b> {line.text}
            </p>
          ))}
          {!selected && <p>Write a message to start a thread.</p>}
        </div>
      </div>
      {selected && lines === null && !problem && <p role="status">Loading …</p>}
      <Problem text={problem} />
      <Composer />
    </section>
  );
}

function Composer() {
  const [text, setText] = useState('');
  const [problem, setProblem] = useState<string | null>(null);
  const [isSending, setSending] = useState(false);

  async function submit() {
    if (isSending || !text.trim()) return;
    setSending(true);
    setText('');
    const failure = await send(text);
    setSending(false);
    setProblem(failure);
    if (failure) setText((typedSince) => (typedSince ? `${text}\n${typedSince}` : text));
  }

  async function submitOnEnter(event: KeyboardEvent) {
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
    event.preventDefault();
    await submit();
  }

  return (
    <>
      <Problem text={problem} />
      <div className="flex gap-2">
        <textarea
          aria-label="Message"
          className="rounded-large border-line bg-surface-raised grow border p-2"
          value={text}
          onChange={(event) => setText(event.target.value)}
          onKeyDown={submitOnEnter}
        />
        <Button name={isSending ? 'Sending …' : 'Send'} onClick={submit} />
      </div>
    </>
  );
}

function Problem({ text }: { text: string | null }) {
  return (
    text && (
      <p role="alert" className="text-error-ink">
        {text}
      </p>
    )
  );
}

function Button({ name, onClick }: { name: string; onClick: () => unknown }) {
  return (
    <button type="button" className="rounded-large border-line border px-3 py-1" onClick={onClick}>
      {name}
    </button>
  );
}
