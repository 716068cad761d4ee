import { DEFAULT_REASONING_EFFORT } from '@vorn/client-core/sending/reasoning';
import type { ModelOption } from '@vorn/gateway-api/models';
import { ChevronDown } from 'lucide-react';
import { useRef, useState } from 'react';
import { Toggle } from '../../components/ui/controls/toggle';
import { MenuButton, MenuDivider, MenuHeader } from '../../components/ui/menus/menu-rows';
import { Flyout } from './flyout';

export interface ReasoningSettingsProps {
  model: ModelOption;
  thinkingOn: boolean;
  setThinking(on: boolean): void;
  effort: string | undefined;
  setEffort(effort: string): void;
  pro?: boolean;
  setPro?(pro: boolean): void;
  /** An effort or a mode was picked, maybe the one that was set already. */
  onEffortPicked?(): void;
}

/** Lets people choose how one model reasons. Each change takes effect at once. */
export function ReasoningSettings({
  model,
  thinkingOn,
  setThinking,
  effort,
  setEffort,
  pro = false,
  setPro,
  onEffortPicked,
}: ReasoningSettingsProps) {
  const { hasThinkingToggle, reasoningEfforts } = model;
  const hasModes = model.supportsReasoningPro && setPro !== undefined;
  const hasEfforts = reasoningEfforts.length > 0 && (!hasThinkingToggle || thinkingOn);
  const shown = effort ?? model.defaultReasoningEffort ?? DEFAULT_REASONING_EFFORT;
  return (
    <>
      {hasThinkingToggle && (
        <>
          <MenuHeader>Options</MenuHeader>
          <MenuButton
            isOn={thinkingOn}
            label={
              <span className="flex items-center justify-between">
                Thinking
                <Toggle size="small" interactive={false} value={thinkingOn} />
              </span>
            }
            onClick={() => setThinking(!thinkingOn)}
          />
        </>
      )}
      {hasModes && (
        <>
          <MenuHeader>Thinking</MenuHeader>
          <ModeRow
            pro={pro}
            onPick={(next) => {
              setPro(next);
              onEffortPicked?.();
            }}
          />
        </>
      )}
      {(hasThinkingToggle || hasModes) && hasEfforts && <MenuDivider />}
      {hasEfforts && (
        <>
          <MenuHeader>Effort</MenuHeader>
          {reasoningEfforts.map((level) => (
            <MenuButton
              key={level}
              label={effortLabel(level)}
              isSelected={level === shown}
              onClick={() => {
                setEffort(level);
                onEffortPicked?.();
              }}
            />
          ))}
        </>
      )}
    </>
  );
}

const EFFORT_LABELS: ReadonlyMap<string, string> = new Map([
  ['none', 'None'],
  ['low', 'Low'],
  ['medium', 'Medium'],
  ['high', 'High'],
  ['xhigh', 'Extra High'],
  ['max', 'Max'],
]);

/** The gateway may send efforts that this client doesn't know. */
export const effortLabel = (effort: string) => EFFORT_LABELS.get(effort) ?? effort;

const MODES = [
  { pro: false, label: 'Standard' },
  { pro: true, label: 'Pro' },
];

function ModeRow({ pro, onPick }: { pro: boolean; onPick(pro: boolean): void }) {
  const [isOpen, setIsOpen] = useState(false);
  const row = useRef<HTMLButtonElement>(null);
  const mode = pro ? 'Pro' : 'Standard';
  return (
    <>
      <button
        ref={row}
        type="button"
        aria-label={`Thinking mode: ${mode}`}
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
        className="h-button rounded-medium text-normal text-primary hover:bg-surface-active hover:text-highlight aria-expanded:bg-surface-active aria-expanded:text-highlight flex shrink-0 items-center justify-between px-2 focus-visible:-outline-offset-2"
      >
        {mode}
        <ChevronDown
          size={12}
          className={`text-dim duration-hover transition-transform ${isOpen ? 'rotate-180' : ''}`}
        />
      </button>
      {isOpen && (
        <Flyout
          aria-label="Thinking mode"
          opener={row}
          placement="bottom-start"
          gap={4}
          minWidth={120}
          onClose={() => setIsOpen(false)}
        >
          {MODES.map((one) => (
            <MenuButton
              key={one.label}
              label={one.label}
              isSelected={one.pro === pro}
              onClick={() => {
                setIsOpen(false);
                onPick(one.pro);
              }}
            />
          ))}
        </Flyout>
      )}
    </>
  );
}
