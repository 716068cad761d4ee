import { type ReactNode, useId, useRef } from 'react';
import { useWindowKeys } from '../../../keys/use-window-keys';
import { isSecondHalf } from '../clicks/double-clicks';
import { FloatingLayer } from '../floating-layer';
import { moveFocusWithin } from '../move-focus';
import { useHeldFocus } from './use-held-focus';

interface ModalProps {
  /** Asks the owner to unmount the dialog, which it may refuse. */
  onClose(): void;
  /** What Escape does instead of `onClose`, in a form whose text a click beside the dialog must not lose. */
  onCancel?(): void;
  width?: number;
  /** Called on Cmd+Enter and Ctrl+Enter. */
  onConfirm?(): void;
  title?: string;
  /** Where the content draws the title itself: the id of its element. */
  labelledBy?: string;
  /** If false, the content has its own padding and scrolling. */
  padded?: boolean;
  /** Makes the dialog invisible. It still takes all keys. */
  hidden?: boolean;
  children: ReactNode;
}

/** A dialog, open for as long as it is mounted. */
export function Modal({
  onClose,
  onCancel = onClose,
  width = 560,
  onConfirm,
  title,
  labelledBy,
  padded = true,
  hidden = false,
  children,
}: ModalProps) {
  const titleId = useId();
  const card = useRef<HTMLDivElement>(null);
  useHeldFocus(card);
  useWindowKeys(
    'dialog',
    (event) => {
      const isMod = event.metaKey || event.ctrlKey;
      if (event.key === 'Escape') onCancel();
      else if (event.key === 'Enter' && isMod && onConfirm) onConfirm();
      else if (event.key === 'Tab' && !isMod && card.current) moveFocusWithin([card.current], event.shiftKey);
      else return false;
      return true;
    },
    { contains: (element) => card.current?.contains(element) ?? false },
  );

  return (
    <FloatingLayer
      focusBorrower={card}
      role="dialog"
      aria-modal="true"
      aria-labelledby={title ? titleId : labelledBy}
      onMouseDown={(event) => {
        const pressed = event.target as Node;
        // Menus opened from the card are drawn outside of it, and don't belong to the backdrop either.
        if (card.current?.contains(pressed) || !event.currentTarget.contains(pressed)) return;
        event.preventDefault(); // the press would otherwise take the focus from the element that gets it back
        if (!isSecondHalf(event)) onClose(); // and not by the second half of the double click that opened the dialog
      }}
      className={`z-dialog fixed inset-0 flex flex-col items-center bg-black/40 px-8 ${hidden ? 'pointer-events-none opacity-0' : ''}`}
    >
      <div className="max-h-[20vh] min-h-[4vh] grow" />
      <div
        ref={card}
        tabIndex={-1}
        data-hide-scrollbar=""
        style={{ width }}
        className={`rounded-dialog border-line-faint bg-surface-modal shadow-modal max-h-[92vh] max-w-full shrink-0 border wrap-break-word outline-none ${padded ? '[container-type:scroll-state] scroll-pb-20 overflow-y-auto p-6 [scroll-timeline:--scroll-y_y]' : 'flex flex-col overflow-hidden'}`}
      >
        {title && (
          <h2 id={titleId} className="text-largest text-highlight font-medium">
            {title}
          </h2>
        )}
        {children}
      </div>
      <div className="min-h-[4vh] grow" />
    </FloatingLayer>
  );
}
