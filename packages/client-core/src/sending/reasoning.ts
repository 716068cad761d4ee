/** What the user chose in a composer; what is absent was left as it is. */
export interface ReasoningWishes {
  enableThinking?: boolean;
  reasoningEffort?: string;
  reasoningPro?: boolean;
}
