/*
 * Shows what a thread is waiting for and passes the user's reply to the store's actions. A pending
 * prompt is drawn according to its kind: tools to allow or deny, questions to answer one by one,
 * or an integration to connect. A question put to someone else is looked up separately, so it can
 * appear beside a prompt or alone. Nothing is kept in component state here; drafts and progress
 * come back through the store.
 */
import type { AskUserPrompt, PendingPrompt } from '@vorn/client-core/prompts/pending-prompt';
import type { IntegrationConnectPromptContent } from '@vorn/gateway-api/thread-event-prompts';
import { hasLongWord } from '../components/ui/long-word';
import { openConnectFlow } from '../store/integrations/connect-flow';
import { useVornStore } from '../store/session/session-scope';
import { act } from './act';
import { Button, TextBox } from './controls';

/** What the thread waits for, of its user or of someone else. */
export function Prompt({ threadId }: { threadId: string }) {
  const prompt = useVornStore((state) => state.pendingPromptsByThread.get(threadId));
  const ask = useVornStore((state) => state.outgoingAskByThread.get(threadId));
  return (
    <>
      {prompt && (
        <section aria-label="Prompt" className="bg-surface-raised border-line rounded-large border p-2">
          <PromptBody prompt={prompt} />
        </section>
      )}
      {ask && (
        <section aria-label="Question to someone else" className="flex gap-2">
          <p className="grow">
            {ask.addressee} is asked: {ask.questions.map(({ question }) => question).join(' ')}
          </p>
          <Button name="Withdraw" onClick={() => act().withdrawAsk(threadId)} />
        </section>
      )}
    </>
  );
}

function PromptBody({ prompt }: { prompt: PendingPrompt }) {
  const { threadId } = prompt;
  switch (prompt.kind) {
    case 'tool_approval':
      return (
        <>
          <ul>
            {prompt.tools.map(({ tool_use_id, name, args }) => {
              // The arguments are shown in full, since this is what the user decides on. The same
              // string is tested for long words, so the class fits the text that is displayed.
              const text = `${name} ${JSON.stringify(args)}`;
              return (
                <li key={tool_use_id} className={`wrap-anywhere ${hasLongWord(text) ? 'letters-apart' : ''}`}>
                  {text}
                </li>
              );
            })}
          </ul>
          <Button name="Allow" onClick={() => act().respondToToolApproval(threadId, 'allow')} />
          <Button name="Deny" onClick={() => act().respondToToolApproval(threadId, 'deny', { cancel: true })} />
        </>
      );
    case 'ask_user':
      return <Question prompt={prompt} />;
    case 'integration_connect':
      return <Connect threadId={threadId} content={prompt.content} isConnecting={prompt.connecting} />;
  }
}

/** The options fill in the text box, which only some questions let the user write in. */
function Question({ prompt }: { prompt: AskUserPrompt }) {
  const { threadId, questions, currentQuestionIndex: index, answers } = prompt;
  // An unanswered question has no entry yet and starts as an empty text.
  const answer = answers[index] ?? '';
  // Typing and choosing both end here, so the store's draft is the single source for the text box
  // and for which options look pressed.
  const setAnswer = (draft: string) => act().draftPromptAnswer(threadId, draft);
  const question = questions[index];
  // An index beyond the last question draws nothing.
  if (!question) return null;
  // Splitting an empty answer gives one empty piece, which the filter drops; otherwise the first
  // choice would be joined behind a stray comma.
  const chosen = answer.split(', ').filter(Boolean);
  // Toggles one option. With several allowed and "A, B" chosen, clicking B leaves "A", and
  // clicking C gives "A, B, C". With one allowed, `others` is empty, so clicking B replaces A, and
  // clicking A again clears the answer.
  const choose = (label: string) => {
    const others = question.multi_select ? chosen.filter((one) => one !== label) : [];
    setAnswer((chosen.includes(label) ? others : [...others, label]).join(', '));
  };
  // Serves each question, the last included; only the button's label differs. The answer goes
  // along explicitly, as it does when going back.
  const goOn = () => act().goForwardPromptQuestion(threadId, answer);
  // The index counts from 0, so the second of three questions reads "2 of 3". The box is read-only
  // only if free text is not allowed and there are options to choose from; a question whose
  // options are null can still be written in.
  return (
    <>
      <p>
        {index + 1} of {questions.length}: {question.question}
      </p>
      {question.options?.map(({ label, description }) => (
        <button
          key={label}
          type="button"
          title={description ?? undefined}
          aria-pressed={chosen.includes(label)}
          className="rounded-large border-line aria-pressed:bg-surface-pressed border px-3 py-1"
          onClick={() => choose(label)}
        >
          {label}
        </button>
      ))}
      <div className="flex gap-2">
        <TextBox
          name="Answer"
          text={answer}
          isReadOnly={!question.freetext && question.options !== null}
          onChange={setAnswer}
          onEnter={goOn}
        />
        {index > 0 && <Button name="Back" onClick={() => act().goBackPromptQuestion(threadId, answer)} />}
        <Button name={index + 1 < questions.length ? 'Next' : 'Answer'} onClick={goOn} />
      </div>
    </>
  );
}

interface ConnectProps {
  threadId: string;
  content: IntegrationConnectPromptContent;
  /**
   * Changes the sentence alone: both buttons stay, so the user can start over or decline after
   * leaving the browser unfinished.
   */
  isConnecting: boolean;
}

function Connect({ threadId, content: { slug, display_name }, isConnecting }: ConnectProps) {
  const connect = async () => {
    const started = await act().connectCatalog(slug);
    // Marked only when there is an address to authorize at, because the text then sends the user
    // to the browser. It comes before the flow is awaited, so that the text does not wait for the
    // flow to end.
    if (started.authorizeUrl) act().markConnectIntegrationConnecting(threadId);
    await openConnectFlow(started);
  };
  return (
    <>
      <p>{isConnecting ? 'Go on in your browser.' : `The agent needs ${display_name}.`}</p>
      <Button name="Connect" onClick={connect} />
      <Button name="Not now" onClick={() => act().respondToConnectIntegration(threadId, 'cancelled')} />
    </>
  );
}
