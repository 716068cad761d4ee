/*
 * Shows one chat as a button across the full width: its status dot, its title and its age. The row
 * keeps no state; the caller says which chat is current and words the age, while the dot is given
 * just the thread's id.
 */
import type { VThread } from '@vorn/gateway-api/thread';
import { StatusDot } from '../../components/status-dot';
import { LineOfText } from '../../composer/line-of-text';

interface ThreadDenseRowProps {
  thread: VThread;
  /**
   * Sets the colours and also `aria-current`, so that screen readers learn of it too.
   */
  current: boolean;
  /** How long ago the chat was last used. */
  age: string;
  onOpen(): void;
}

/** A chat of the workspace. */
export function ThreadDenseRow({ thread, current, age, onOpen }: ThreadDenseRowProps) {
  // A title of nothing but spaces is trimmed to '' and shown as 'Untitled chat', the same as a
  // missing one.
  return (
    <button
      type="button"
      aria-current={current}
      onClick={onOpen}
      className={`text-normal rounded-medium h-row duration-hover flex w-full items-center gap-2 px-2 text-left -outline-offset-2 transition-colors ${current ? 'bg-surface-active text-highlight' : 'text-muted hover:bg-surface-hover hover:text-highlight'}`}
    >
      <span className="flex w-4 shrink-0 justify-center">
        <StatusDot threadId={thread.id} size="small" />
      </span>
      <LineOfText text={thread.title?.trim() || 'Untitled chat'} />
      <span className={`text-small tabular-nums ${current ? 'text-muted' : 'text-faint'}`}>{age}</span>
    </button>
  );
}
