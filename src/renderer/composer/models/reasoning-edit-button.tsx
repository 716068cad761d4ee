import { useRef } from 'react';
import { Flyout } from './flyout';
import { ReasoningSettings, type ReasoningSettingsProps } from './reasoning-settings';

interface ReasoningEditButtonProps extends Omit<ReasoningSettingsProps, 'onEffortPicked'> {
  /** The pointer is on the model's row. */
  hovered: boolean;
  open: boolean;
  onToggle(): void;
  onClose(): void;
  /** An effort or a mode was picked. */
  onCommit(): void;
}

/** Opens a model's reasoning settings. It is visible only on the row that the pointer or the focus is on. */
export function ReasoningEditButton({
  hovered,
  open,
  onToggle,
  onClose,
  onCommit,
  ...settings
}: ReasoningEditButtonProps) {
  const button = useRef<HTMLButtonElement>(null);
  return (
    <>
      <button
        ref={button}
        type="button"
        aria-label={`Edit reasoning of ${settings.model.name}`}
        aria-expanded={open}
        onClick={onToggle}
        className={`text-small hover:text-highlight rounded-small h-full px-1 focus-visible:-outline-offset-2 in-[[data-rich-row]:has(:focus-visible)]:opacity-100 ${open ? 'text-highlight' : 'text-muted'} ${open || hovered ? '' : 'opacity-0'}`}
      >
        Edit
      </button>
      {open && (
        <Flyout
          aria-label="Reasoning"
          opener={button}
          beside="[data-rich-row]"
          placement="right-start"
          gap={8}
          minWidth={176}
          onClose={onClose}
          tallest={<ReasoningSettings {...settings} thinkingOn />}
        >
          <ReasoningSettings {...settings} onEffortPicked={onCommit} />
        </Flyout>
      )}
    </>
  );
}
