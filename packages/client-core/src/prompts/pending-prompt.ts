import type {
  IntegrationConnectPromptContent,
  PromptQuestion,
  ToolCallIntent,
} from '@vorn/gateway-api/thread-event-prompts';

/** Questions, which the user answers one after another. */
export interface AskUserPrompt {
  kind: 'ask_user';
  threadId: string;
  promptId: string;
  toolUseId: string;
  questions: PromptQuestion[];
  currentQuestionIndex: number;
  /** By question; null or missing where none was given. */
  answers: (string | null)[];
}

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

/** What the user has written in the prompt; options that they chose are no text of theirs. */
export function writtenAnswers(prompt: PendingPrompt | undefined): string[] {
  if (prompt?.kind !== 'ask_user') return [];
  return prompt.answers.flatMap((answer, index) => {
    const labels = prompt.questions[index]?.options?.map(({ label }) => label) ?? [];
    const isChosen = labels.includes(answer ?? '') || answer?.split(', ').every((part) => labels.includes(part));
    return answer && !isChosen ? answer : [];
  });
}
