import { ChevronDown } from 'lucide-react';
import { Tooltip } from '../../components/ui/hover-details/tooltip';
import { Dropdown } from '../../components/ui/menus/dropdown';
import { useStore } from '../../store/app-store';
import { useSessionStore, useVornStore } from '../../store/session/session-scope';
import { ModelSelector } from './model-selector';
import { useComposerModel } from './use-composer-model';

interface ModelButtonProps {
  slot: string;
  threadId: string | null;
  opensBelow: boolean;
  /** The menu has closed. The text should take the focus. */
  onClosed(): void;
}

/** Shows which model a composer's next message goes to, and opens the choice. */
export function ModelButton({ slot, threadId, opensBelow, onClosed }: ModelButtonProps) {
  const { selectedModelId } = useComposerModel(slot, threadId);
  const name = useVornStore(({ availableModels }) =>
    selectedModelId === null
      ? 'Auto'
      : (availableModels.find(({ modelId }) => modelId === selectedModelId)?.name ?? selectedModelId),
  );
  const domain = useSessionStore();
  const onOpenChange = (open: boolean) => {
    if (!open) return onClosed();
    void domain.getState().fetchModels();
    void domain.getState().fetchUsage(); // models whose usage is exhausted can't be chosen
  };
  return (
    <Dropdown
      align="left"
      placement={opensBelow ? 'below' : 'above'}
      menuWidth={262}
      onOpenChange={onOpenChange}
      trigger={({ ref, open, toggle }) => (
        <Tooltip message="Select model" disabled={open}>
          <button
            ref={ref}
            type="button"
            aria-label={`Model: ${name}`}
            aria-expanded={open}
            onClick={toggle}
            className="text-normal text-muted hover:bg-surface-hover hover:text-highlight aria-expanded:bg-surface-hover aria-expanded:text-highlight duration-hover h-button flex max-w-35 min-w-0 items-center rounded-full px-2.5 transition-colors"
          >
            <span className="min-w-0 overflow-hidden mask-r-from-[calc(100%-6px)] pr-1.5 whitespace-nowrap">
              {name}
            </span>
            <ChevronDown size={12} className="text-dim shrink-0" />
          </button>
        </Tooltip>
      )}
    >
      <Choice slot={slot} threadId={threadId} />
    </Dropdown>
  );
}

function Choice({ slot, threadId }: Pick<ModelButtonProps, 'slot' | 'threadId'>) {
  const { selectedModelId, setSelectedModel, reasoning } = useComposerModel(slot, threadId);
  const models = useVornStore((state) => state.availableModels);
  const hidden = useVornStore((state) => state.hiddenModelIds);
  return (
    <ModelSelector
      models={models.filter(({ modelId }) => modelId === selectedModelId || !hidden.includes(modelId))}
      selectedModelId={selectedModelId}
      onSelectModel={setSelectedModel}
      reasoning={reasoning}
      onCustomize={() => useStore.getState().openPage({ type: 'settings', tab: 'models' })}
    />
  );
}
