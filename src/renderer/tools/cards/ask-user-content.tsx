import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isToolRunning } from '@vorn/client-core/feed/tool-call-state';
import { Spinner } from '../../components/ui/controls/spinner';
import { questionsOf } from '../important-tools';

/** The agent's questions, and what the user answered. */
export function AskUserContent({ tc }: { tc: ToolCallInfo }) {
  const questions = questionsOf(tc);
  const answers = tc.resultMetadata?.type === 'ask_user' ? tc.resultMetadata.answers : [];
  return (
    <div className="text-normal text-highlight flex flex-col gap-2.5 px-3 py-2.5 wrap-anywhere">
      {answers.length === 0 && isToolRunning(tc) ? (
        <p className="text-dim flex items-center gap-2">
          <Spinner size={12} /> Waiting for answer...
        </p>
      ) : questions.length > 0 ? (
        questions.map((question, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a question is its place
          <div key={index}>
            <p className="text-dim">{question}</p>
            <p>{answers[index] ?? '—'}</p>
          </div>
        ))
      ) : (
        <p>{answers.join(', ') || tc.result || '—'}</p>
      )}
    </div>
  );
}
