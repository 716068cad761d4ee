import type { ChatMessage } from '@vorn/client-core/feed/chat-message';
import { hasLongWord } from '../../components/ui/long-word';

/** What the user said. */
export function UserRow({ message: { content } }: { message: ChatMessage }) {
  return (
    <div className="bg-surface-raised border-line-faint text-large text-highlight rounded-card shadow-raised px-inset -mx-inset border py-1.5">
      <p className={`wrap-anywhere whitespace-pre-wrap ${hasLongWord(content) ? 'letters-apart' : ''}`}>{content}</p>
    </div>
  );
}
