import type {
  IntegrationConnectPromptContent,
  PromptQuestion,
  ToolCallIntent,
} from '@vorn/gateway-api/thread-event-prompts';

/** Questions, which the user answers one after another. */
export interface AskUserPrompt {
  kind: 'ask_user';
  /** The thread that shows it. For a question of another person's agent, which has no such thread, the prompt's own id. */
  threadId: string;
  promptId: string;
  toolUseId: string;
  questions: PromptQuestion[];
  currentQuestionIndex: number;
  /** The answer to each question. Null or missing where none was given. */
  answers: (string | null)[];
  /** The text in the current question's text field. Null as long as the user has not touched it. */
  draft: string | null;
  /** Whose agent asks, if it is another person's, and in which of their threads. */
  asker?: { label: string; threadId: string };
}

/** The answer that the agent got to each question, if any. Several choices are a list. */
export type GivenAnswers = readonly (string | readonly string[] | null)[];

/** What a thread waits for from its user. A thread has at most one prompt. */
export type PendingPrompt =
  | AskUserPrompt
  | { kind: 'tool_approval'; threadId: string; promptId: string; tools: ToolCallIntent[] }
  | {
      kind: 'integration_connect';
      threadId: string;
      promptId: string;
      content: IntegrationConnectPromptContent;
      /** Whether the sign-in page is open. */
      connecting: boolean;
    };

/** A question of the thread's agent to another person, which this user may withdraw. */
export interface OutgoingAsk {
  threadId: string;
  promptId: string;
  toolUseId: string;
  /** The name that is shown for the other person. */
  addressee: string;
  questions: PromptQuestion[];
}

/** Returns the text of a question's text field. An answer that is an option's label was chosen, not written. */
export function writtenAnswer(prompt: AskUserPrompt, index = prompt.currentQuestionIndex): string {
  if (index === prompt.currentQuestionIndex && prompt.draft !== null) return prompt.draft;
  const answer = prompt.answers[index] ?? '';
  return prompt.questions[index]?.options?.some(({ label }) => label === answer) ? '' : answer;
}

/** Returns all text that the user has written in the prompt. */
export function textsIn(prompt: PendingPrompt | undefined): string {
  if (prompt?.kind !== 'ask_user') return '';
  const texts = prompt.questions.map((_, index) => writtenAnswer(prompt, index).trim());
  return texts.filter(Boolean).join('\n\n');
}
