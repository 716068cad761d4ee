import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';

/** What the user answered, in one line. */
export function askUserAnswer({ name, resultMetadata }: ToolCallInfo): string | null {
  if (name !== 'ask_user' || resultMetadata?.type !== 'ask_user') return null;
  return resultMetadata.answers.join(', ') || null;
}
