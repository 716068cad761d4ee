/*
 * Draws a text area for standing instructions and, below it, a line that says why the text can't
 * be saved. What is typed goes out through onChange and comes back as value, which a hook writes
 * into the element only where the two differ. The textarea gets no value prop, so React leaves its
 * content and its caret to that hook.
 */
import { diffTexts } from '@vorn/client-core/text/diff-texts';
import { movedOffset } from '@vorn/client-core/text/text-changes';
import { useId, useLayoutEffect, useRef } from 'react';
import { Card } from '../../components/ui/page/card';

const PLACEHOLDER = `Standing instructions Vorn follows in every matching chat. A direct request in the chat always takes precedence.

e.g.
- Always answer in metric units
- Deploy with fly deploy, never docker push
- My GitHub org is acme-co`;

interface InstructionsAreaProps {
  value: string;
  onChange(text: string): void;
  onFocus?(): void;
  onBlur?(): void;
  /** Why the text can't be saved. */
  refusal: string | null;
}

export function InstructionsArea({ value, onChange, onFocus, onBlur, refusal }: InstructionsAreaProps) {
  // Ties the area to the paragraph below, which is rendered even without a refusal, so that the id
  // has a target.
  const refusalId = useId();
  return (
    <>
      <Card className={`shadow-raised focus-within:border-line-strong flex w-full ${refusal ? 'border-error!' : ''}`}>
        <textarea
          ref={useFollowingArea(value)}
          aria-label="Instructions"
          aria-invalid={refusal !== null}
          aria-describedby={refusalId}
          spellCheck={false}
          placeholder={PLACEHOLDER}
          onChange={({ target }) => onChange(target.value)}
          onFocus={onFocus}
          onBlur={onBlur}
          className="rounded-card text-normal text-highlight field-sizing-content min-h-[300px] w-full resize-none px-4 py-3.5 font-mono leading-[21px]"
        />
      </Card>
      {/* Sticks to the lower edge, so that it is in view wherever a long text is scrolled to. */}
      <p
        id={refusalId}
        className={
          refusal
            ? 'below-toasts bg-surface-page text-error-ink text-small sticky bottom-0 -mx-1 px-1 py-1.5'
            : 'hidden'
        }
      >
        {refusal}
      </p>
    </>
  );
}

/** Puts text into the area that was changed elsewhere. The caret stays between the same letters. */
function useFollowingArea(text: string) {
  const ref = useRef<HTMLTextAreaElement>(null);
  // A layout effect runs before the browser paints, so no frame shows the old text or a caret that
  // has jumped.
  useLayoutEffect(() => {
    const area = ref.current;
    // After typing, the element already holds the text that comes back, and the caret must be left
    // alone.
    if (!area || area.value === text) return;
    // Read before the write below, because setting a different value moves the caret to the end.
    const { selectionStart, selectionEnd } = area;
    const changes = diffTexts(area.value, text);
    area.value = text;
    area.setSelectionRange(movedOffset(changes, selectionStart), movedOffset(changes, selectionEnd));
  }, [text]);
  return ref;
}
