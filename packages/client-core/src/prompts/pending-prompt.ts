import type {
  IntegrationConnectPromptContent,
  PromptQuestion,
  ToolCallIntent,
} from '@vorn/gateway-api/thread-event-prompts';

/** Questions, which the user answers one after another. */
export interface AskUserPrompt {
  kind: 'ask_user';
  /** Where it shows. A question of another person's agent has its own id here, since it belongs to no thread of the user. */
  threadId: string;
  promptId: string;
  toolUseId: string;
  questions: PromptQuestion[];
  currentQuestionIndex: number;
  /** By question; null or missing where none was given. */
  answers: (string | null)[];
  /** What stands in the text field of the question on show; null as long as the user has not touched it. */
  draft: string | null;
  /** Whose agent asks, if it is another person's, and in which of their threads. */
  asker?: { label: string; threadId: string };
}

/** By question, as the thread's log has them; several choices come as a list. */
export type GivenAnswers = readonly (string | readonly string[])[];

/** What a thread waits for from its user; a thread has one at most. */
export type PendingPrompt =
  | AskUserPrompt
  | { kind: 'tool_approval'; threadId: string; promptId: string; tools: ToolCallIntent[] }
  | {
      kind: 'integration_connect';
      threadId: string;
      promptId: string;
      content: IntegrationConnectPromptContent;
      /** The sign-in page is open. */
      connecting: boolean;
    };

/** A question of the thread's agent to another person, which this user may withdraw. */
export interface OutgoingAsk {
  threadId: string;
  promptId: string;
  /** As it is shown. */
  addressee: string;
  questions: PromptQuestion[];
}

/** What the text field of a question shows. An answer that is an option's label was chosen, and not written. */
export function writtenAnswer(prompt: AskUserPrompt, index = prompt.currentQuestionIndex): string {
  if (index === prompt.currentQuestionIndex && prompt.draft !== null) return prompt.draft;
  const answer = prompt.answers[index] ?? '';
  return prompt.questions[index]?.options?.some(({ label }) => label === answer) ? '' : answer;
}

/** All that the user has written in the prompt. */
export function textsIn(prompt: PendingPrompt | undefined): string {
  if (prompt?.kind !== 'ask_user') return '';
  const texts = prompt.questions.map((_, index) => writtenAnswer(prompt, index).trim());
  return texts.filter(Boolean).join('\n\n');
}
