import { autoUpdate, flip, offset, shift, useFloating } from '@floating-ui/react';
import type { ResponseFeedback } from '@vorn/client-core/account/feedback-slice';
import { type LucideIcon, MessageSquare, ThumbsDown, ThumbsUp } from 'lucide-react';
import { type KeyboardEvent, type RefObject, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { FloatingLayer } from '../../components/ui/floating-layer';
import { Tooltip } from '../../components/ui/hover-details/tooltip';
import { useDismissable } from '../../components/ui/menus/use-dismissable';
import { vornStore } from '../../store/session/running-session';
import { useSessionStore } from '../../store/session/session-scope';
import type { TextPlace } from '../../store/unsaved-texts/text-place';
import type { SaveText } from '../../store/unsaved-texts/text-saves';
import { useAutoSave } from '../../store/unsaved-texts/use-auto-save';

interface FeedbackIconsProps {
  threadId: string;
  eventId: string;
  feedback: ResponseFeedback | undefined;
}

/** Buttons with which the user rates and comments on an answer. */
export function FeedbackIcons({ threadId, eventId, feedback }: FeedbackIconsProps) {
  const { rating, comment } = feedback ?? { rating: 0, comment: '' };
  const session = useSessionStore();
  const change = (patch: Partial<ResponseFeedback>) =>
    void session.getState().setResponseFeedback(threadId, eventId, patch);
  const [isCommenting, setIsCommenting] = useState(false);
  const icons = useRef<HTMLSpanElement>(null);
  const isInUse = isCommenting || rating !== 0 || comment !== '';
  return (
    <span
      ref={icons}
      className={`duration-hover flex h-4 items-center gap-1.5 transition-opacity ${isInUse ? '' : ONLY_WHERE_NEEDED}`}
    >
      <FeedbackButton
        icon={ThumbsDown}
        label="Rate response bad"
        tooltip="Bad response"
        isPressed={rating === -1}
        onClick={() => change({ rating: rating === -1 ? 0 : -1 })}
      />
      <FeedbackButton
        icon={MessageSquare}
        label="Comment on response"
        tooltip={comment ? 'Edit comment' : 'Add a comment'}
        isPressed={comment !== ''}
        onClick={() => setIsCommenting(!isCommenting)}
      />
      <FeedbackButton
        icon={ThumbsUp}
        label="Rate response good"
        tooltip="Good response"
        isPressed={rating === 1}
        onClick={() => change({ rating: rating === 1 ? 0 : 1 })}
      />
      {isCommenting && (
        <CommentPopover
          anchor={icons}
          place={`comment:${threadId}:${eventId}`}
          comment={comment}
          onSave={(next, known) =>
            vornStore().getState().setResponseFeedback(threadId, eventId, { comment: next }, known)
          }
          close={() => setIsCommenting(false)}
        />
      )}
    </span>
  );
}

/**
 * Shows the icons at the end of a turn. Elsewhere they show only beside the row under the pointer, or while one has the
 * focus.
 */
const ONLY_WHERE_NEEDED = 'in-[[data-row]:not(:hover,section>:last-child>:last-child)]:not-focus-within:opacity-0';

interface FeedbackButtonProps {
  icon: LucideIcon;
  label: string;
  tooltip: string;
  isPressed: boolean;
  onClick(): void;
}

function FeedbackButton({ icon: Icon, label, tooltip, isPressed, onClick }: FeedbackButtonProps) {
  return (
    <Tooltip message={tooltip} placement="below">
      <button
        type="button"
        aria-label={label}
        aria-pressed={isPressed}
        onClick={({ detail, currentTarget }) => {
          if (detail > 0) currentTarget.blur(); // a click with the pointer leaves no focus behind
          onClick();
        }}
        className={`hover:text-highlight duration-hover rounded-small -m-[3px] p-[3px] transition-colors focus-visible:-outline-offset-2 ${isPressed ? 'text-primary' : 'text-dim'}`}
      >
        <Icon size={13} fill={isPressed ? 'currentColor' : 'none'} />
      </button>
    </Tooltip>
  );
}

interface CommentPopoverProps {
  anchor: RefObject<HTMLElement | null>;
  /** The name under which the comment waits until it is saved. */
  place: TextPlace;
  comment: string;
  onSave: SaveText;
  close(): void;
}

/** Saves the comment however the popover closes. */
function CommentPopover({ anchor, place, comment, onSave, close }: CommentPopoverProps) {
  const { value, onChange, onBlur } = useAutoSave(place, comment, onSave, { onlyOnLeave: true });

  const field = useRef<HTMLTextAreaElement>(null);
  useLayoutEffect(() => {
    const { current: element } = field;
    element?.focus({ preventScroll: true });
    element?.setSelectionRange(element.value.length, element.value.length);
  }, []);

  const panel = useRef<HTMLDivElement>(null);
  useDismissable([anchor, panel], close);
  const closeWithAnchor = useEffectEvent(() => {
    if (anchor.current?.checkVisibility()) return false;
    close();
    return true;
  });
  const { refs, floatingStyles } = useFloating({
    strategy: 'fixed',
    placement: 'bottom-start',
    middleware: [offset(6), flip(), shift({ padding: 8 })],
    // Closes with the icons, which go when a key leads to another thread.
    whileElementsMounted: (icons, floating, update) => autoUpdate(icons, floating, () => closeWithAnchor() || update()),
  });
  useLayoutEffect(() => {
    refs.setReference(anchor.current);
    refs.setFloating(panel.current);
  }, [refs, anchor]);

  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
    event.preventDefault();
    close();
  };
  return (
    <FloatingLayer
      ref={panel}
      focusBorrower={panel}
      role="dialog"
      aria-label="Comment on response"
      style={floatingStyles}
      className="z-popover border-line bg-popover-bg shadow-popover rounded-menu w-64 border p-2.5"
    >
      <textarea
        ref={field}
        rows={3}
        aria-label="Comment"
        data-left-by-clicks=""
        placeholder="What was good or bad about this response?"
        value={value}
        onChange={({ target }) => onChange(target.value)}
        onBlur={onBlur}
        onKeyDown={onKeyDown}
        className="text-normal text-highlight block w-full resize-none outline-none"
      />
      <p className="text-tiny text-faint text-right">return to save</p>
    </FloatingLayer>
  );
}
