/*
 * Draws the models page: a menu for the default model of new chats, one for subagents, and
 * switches for what the composer offers. The list comes from the session store and is fetched when
 * the page mounts and whenever a menu opens. The default model and the switches are saved to the
 * store directly. Reasoning for subagents is first staged in the page for each model; selecting a
 * model merges it with the saved one, strips what the model doesn't support and saves the result.
 */
import { resolveReasoning } from '@vorn/client-core/sending/reasoning';
import { makeComposerKey } from '@vorn/gateway-api/composer-key';
import type { ModelOption } from '@vorn/gateway-api/models';
import type { SubagentSelection } from '@vorn/gateway-api/settings';
import { useDeferredValue, useEffect, useRef, useState } from 'react';
import { ModelBrandIcon } from '../../brands/model-brand-icon';
import { brandForModelId } from '../../brands/model-brands';
import { Blank } from '../../components/ui/blank';
import { Toggle } from '../../components/ui/controls/toggle';
import { Dropdown } from '../../components/ui/menus/dropdown';
import { ModelSelector } from '../../composer/models/model-selector';
import { useComposerModel } from '../../composer/models/use-composer-model';
import { vornStore } from '../../store/session/running-session';
import { useVornStore } from '../../store/session/session-scope';
import { SectionHeader, SettingsBlock, SettingsRow } from '../rows';

/** How many models are drawn at first. Hundreds at once would block the page. */
const FIRST_ROWS = 20;

const fetchModels = () => vornStore().getState().fetchModels();

export function ModelsContent() {
  const models = useVornStore((state) => state.availableModels);
  // The first render gets 20 and a deferred one the full count, so that the page appears before
  // all rows are drawn. It stands above the early return because hooks must run in the same order
  // each time.
  const drawn = useDeferredValue(models.length, FIRST_ROWS);
  // Void, because an effect may return a cleanup function but no promise.
  useEffect(() => void fetchModels(), []);
  if (models.length === 0) return <Blank>No models available</Blank>;
  const premium = models.filter(({ tier }) => tier === 'premium');
  // Premium models use up the drawn rows first: of 20 rows, 15 premium models leave 5 for standard
  // ones. With 25 premium models the difference is -5, which is raised to 0, since slice would
  // take a negative end as counted from the back.
  const standard = models.filter(({ tier }) => tier === 'standard');
  return (
    <>
      <SectionHeader title="General" isFirst />
      <SettingsBlock>
        <SettingsRow label="Default model" description="Used when starting new chats">
          <DefaultModelMenu models={models} />
        </SettingsRow>
        <SettingsRow label="Default subagent model" description="Used by subagents spawned from your threads">
          <SubagentModelMenu models={models} />
        </SettingsRow>
      </SettingsBlock>
      <Tier title="Premium" models={premium.slice(0, drawn)} />
      <Tier title="Standard" models={standard.slice(0, Math.max(drawn - premium.length, 0))} />
    </>
  );
}

interface Models {
  models: readonly ModelOption[];
}

/**
 * Shared by both menus. Opening one fetches the models again; closing it does nothing.
 */
const MENU = { menuWidth: 262, maxWidth: 262, onOpenChange: (isOpen: boolean) => isOpen && void fetchModels() };

/**
 * Falls back to the id, so that a chosen model that has left the list still has a label.
 */
const nameOf = (models: readonly ModelOption[], id: string) => models.find(({ modelId }) => modelId === id)?.name ?? id;

/** The composer slot of new threads. They all share the reasoning settings of a model. */
const NEW_THREAD = makeComposerKey('newThread', null);

function DefaultModelMenu({ models }: Models) {
  // Null means that no model is chosen, which the menu calls Auto.
  const chosen = useVornStore((state) => state.defaultModelId);
  const { reasoning } = useComposerModel(NEW_THREAD, null);
  return (
    <Dropdown aria-label="Default model" triggerLabel={chosen === null ? 'Auto' : nameOf(models, chosen)} {...MENU}>
      <ModelSelector
        models={models}
        selectedModelId={chosen}
        onSelectModel={(modelId) => void vornStore().getState().setDefaultModel(modelId)}
        reasoning={reasoning}
      />
    </Dropdown>
  );
}

function SubagentModelMenu({ models }: Models) {
  const saved = useVornStore((state) => state.subagentSelection);
  /** The reasoning that was chosen for each model. Until its model is selected, only this page knows it. */
  const [staged, setStaged] = useState<ReadonlyMap<string | null, StagedReasoning>>(new Map());
  const latest = useRef(staged); // current at once, since choosing an effort selects its model in the same click
  // Staged reasoning wins over the saved one. Rendering uses the state, while handlers pass the
  // newer map, which may hold a change from the same click.
  const reasoningFor = (modelId: string | null, from = staged) => from.get(modelId) ?? savedReasoning(saved, modelId);

  // Lays a change over what is known of the model: thinking followed by the effort "low" leaves
  // both set. Null forgets what was staged, so that the saved reasoning shows again.
  const stage = (modelId: string | null, change: StagedReasoning | null) => {
    // A copy, since React would skip the render if it were given the same map again.
    const next = new Map(latest.current);
    if (change) next.set(modelId, { ...reasoningFor(modelId, next), ...change });
    else next.delete(modelId);
    latest.current = next;
    setStaged(next);
  };
  // Saves a model together with its reasoning. If the save fails, the staged reasoning is dropped;
  // if it succeeds, it stays and goes on winning over the saved one.
  const select = async (modelId: string | null) => {
    const model = models.find((one) => one.modelId === modelId);
    // Null or an id that has left the list finds no model, and nothing is saved.
    if (!model) return;
    const selection = buildSubagentSelection(model, reasoningFor(modelId, latest.current));
    const isSaved = await vornStore().getState().setSubagentSelection(selection);
    if (!isSaved) stage(modelId, null);
  };
  return (
    <Dropdown aria-label="Default subagent model" triggerLabel={saved ? nameOf(models, saved.modelId) : '—'} {...MENU}>
      <ModelSelector
        models={models}
        selectedModelId={saved?.modelId ?? null}
        onSelectModel={(modelId) => void select(modelId)}
        showAuto={false}
        allowCreditPicks={false}
        reasoning={{
          thinkingFor: (modelId) => reasoningFor(modelId).thinking === true,
          // For the model that subagents already run on, the change is saved at once. For another
          // it waits until that model is selected.
          setThinkingFor(modelId, thinking) {
            // Has to precede select, which reads the reasoning from the latest map.
            stage(modelId, { thinking });
            if (saved?.modelId === modelId) void select(modelId);
          },
          effortFor: (modelId) => reasoningFor(modelId).effort,
          // Only stages the effort. The model is selected by a call of its own, which then finds
          // the effort in the ref.
          setEffortFor: (modelId, effort) => stage(modelId, { effort }),
          proFor: (modelId) => reasoningFor(modelId).pro === true,
          setProFor: (modelId, pro) => stage(modelId, { pro }),
        }}
      />
    </Dropdown>
  );
}

/** How subagents reason with a model. Only what the user has chosen is set. */
interface StagedReasoning {
  thinking?: boolean;
  /**
   * If unset, the model's default effort is used, provided that it thinks.
   */
  effort?: string;
  pro?: boolean;
}

/** Returns the saved reasoning of a model; nothing if subagents run on another one. */
const savedReasoning = (saved: SubagentSelection | null, modelId: string | null): StagedReasoning =>
  saved?.modelId === modelId
    ? { thinking: saved.enableThinking, effort: saved.reasoningEffort, pro: saved.reasoningPro }
    : {};

/** Makes the selection for a model, without anything that the model doesn't support. */
export function buildSubagentSelection(model: ModelOption, staged: StagedReasoning): SubagentSelection {
  // What was staged is only a wish: a model without a toggle thinks even if told not to, and one
  // without reasoning doesn't even if told to.
  const { enabled, pro } = resolveReasoning(model, { enableThinking: staged.thinking, reasoningPro: staged.pro });
  // An effort makes sense only with thinking, so a staged "low" is left out when thinking is off.
  const effort = enabled ? (staged.effort ?? model.defaultReasoningEffort) : undefined;
  // An effort that the model doesn't list is dropped and not replaced by the default: "extreme" on
  // a model with "low" and "high" gives undefined.
  return {
    modelId: model.modelId,
    enableThinking: enabled,
    reasoningEffort: effort !== undefined && model.reasoningEfforts.includes(effort) ? effort : undefined,
    reasoningPro: pro,
  };
}

/** The models of a tier, each with a switch that offers it in the composer. */
const Tier = ({ title, models }: Models & { title: string }) =>
  models.length > 0 && (
    <>
      <SectionHeader title={title} />
      <SettingsBlock>
        {models.map((model) => (
          <ModelRow key={model.modelId} {...model} />
        ))}
      </SettingsBlock>
    </>
  );

/**
 * Reads nothing from the store itself, so that flipping a switch needn't redraw the row with its
 * icon.
 */
const ModelRow = ({ modelId, name }: ModelOption) => (
  <SettingsRow
    label={
      <span className="flex items-center gap-2">
        <ModelBrandIcon brand={brandForModelId(modelId)} size={15} className="text-muted shrink-0" />
        <span className="min-w-0">{name}</span>
      </span>
    }
  >
    <OfferedSwitch modelId={modelId} name={name} />
  </SettingsRow>
);

/** Subscribes to its own model. There may be hundreds, of which usually one has changed. */
function OfferedSwitch({ modelId, name }: Pick<ModelOption, 'modelId' | 'name'>) {
  // The store lists the hidden models, hence the negation here and in onChange. A model that isn't
  // in that list is offered.
  const isOffered = useVornStore(({ hiddenModelIds }) => !hiddenModelIds.includes(modelId));
  return (
    <Toggle
      aria-label={name}
      value={isOffered}
      onChange={(offered) => void vornStore().getState().setModelHidden(modelId, !offered)}
    />
  );
}
