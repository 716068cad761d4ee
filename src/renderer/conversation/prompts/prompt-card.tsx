import { type MouseEvent, type ReactNode, useContext, useRef } from 'react';
import { KeyChip } from '../../components/ui/controls/key-chip';
import { tellIgnored, useSettled } from '../../keys/settled';
import { TextBelow } from './use-text-below';

// What the cards of all prompts have in common.

interface PromptCardProps {
  className?: string;
  /** The card is part of a page that scrolls, and doesn't take the composer's place. Toasts may cover it. */
  isOnPage?: boolean;
  children: ReactNode;
}

/** Whether somebody writes below the prompt. */
export const useHasTextBelow = () => useContext(TextBelow)?.isOpen ?? false;

/**
 * The frame of every prompt. It takes the composer's place while the agent waits for the user. Clicks that come too soon,
 * and second clicks whose first one hit something else, were meant for what was there before, and do nothing.
 */
export function PromptCard({ className = 'px-inset py-3', isOnPage = false, children }: PromptCardProps) {
  const hasTextBelow = useHasTextBelow();
  const isSettled = useSettled(hasTextBelow); // the card moves when the composer below it goes
  const lastCount = useRef(0);
  const dropStray = (click: MouseEvent) => {
    const hasBegunHere = click.detail < 2 || click.detail === lastCount.current + 1;
    lastCount.current = click.detail;
    if (isSettled(click.nativeEvent) && hasBegunHere) return;
    click.stopPropagation();
    tellIgnored(click.nativeEvent, 'the prompt has only just come into view, or moved');
  };
  return (
    <section
      data-prompt
      aria-label="Prompt"
      onClickCapture={dropStray}
      className={`${isOnPage ? '' : 'below-toasts max-h-[calc(100vh-64px)] overflow-y-auto'} border-line bg-surface-raised shadow-composer rounded-card border ${className}`}
    >
      {children}
    </section>
  );
}

/** The end of a card, which says how to answer. It stays in view where a low window lets the card scroll. */
export const FOOT = 'bg-surface-raised sticky -bottom-3 -mb-3 pb-3';

/**
 * Tells users whose keys are for their text how to answer by keys. Words without room wrap to a second line, which is out
 * of view.
 */
export const AnswerHint = ({ className = '' }: { className?: string }) => (
  <span
    className={`text-small text-faint flex h-4 w-0 grow flex-wrap self-center overflow-hidden whitespace-nowrap before:h-4 ${className}`}
  >
    <span className="flex gap-1.5">
      <KeyChip>tab</KeyChip> to answer
    </span>
    <span>, your text is kept</span>
  </span>
);

/** Scrolls a long text instead of cutting it: the end of a path matters, too. */
export const Readable = ({ className = '', children }: { className?: string; children: ReactNode }) => (
  <div className={`scroll-frame rounded-small min-w-0 ${className}`}>
    <div className="scroll-mask-y max-h-[24vh] overflow-y-auto whitespace-pre-wrap">{children}</div>
  </div>
);
