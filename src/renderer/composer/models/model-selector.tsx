import { planLocksAuto } from '@vorn/client-core/sending/model-choice';
import type { ModelOption } from '@vorn/gateway-api/models';
import { SlidersHorizontal, Sparkles } from 'lucide-react';
import { useDeferredValue, useState } from 'react';
import { ModelBrandIcon } from '../../brands/model-brand-icon';
import { brandForModelId } from '../../brands/model-brands';
import { useMenuClose } from '../../components/ui/menus/menu-close';
import { MenuButton, MenuDivider, MenuHeader } from '../../components/ui/menus/menu-rows';
import { RichRow } from '../../components/ui/menus/rich-row';
import { deriveQuotaGate } from '../../store/composer/quota-gate';
import { useVornStore } from '../../store/session/session-scope';
import { disabledReason } from './disabled-reason';
import { ModelDetailContent } from './model-detail-content';
import { ReasoningEditButton } from './reasoning-edit-button';
import { effortLabel } from './reasoning-settings';

const DETAIL_WIDTH = 240;
/** Rows that are drawn at once. The others follow, since hundreds would freeze the page when the menu opens. */
const FIRST_ROWS = 30;

/** How models reason. A null id stands for the model that the service chooses. */
export interface ReasoningAccessors {
  thinkingFor(modelId: string | null): boolean;
  setThinkingFor(modelId: string | null, on: boolean): void;
  effortFor(modelId: string | null): string | undefined;
  setEffortFor(modelId: string | null, effort: string): void;
  proFor(modelId: string | null): boolean;
  setProFor(modelId: string | null, pro: boolean): void;
}

interface ModelSelectorProps {
  models: readonly ModelOption[];
  /** Null: the service chooses. */
  selectedModelId: string | null;
  onSelectModel(modelId: string | null): void;
  /** Shows "Auto", which leaves the choice to the service. */
  showAuto?: boolean;
  /** Whether people whose plan chooses the model may pick one that credits pay for. */
  allowCreditPicks?: boolean;
  onCustomize?(): void;
  /** Closes the menu, if it isn't the enclosing one. */
  onClose?(): void;
  /** Absent where reasoning can't be set. */
  reasoning?: ReasoningAccessors;
}

/** The rows of a menu that chooses a model. */
export function ModelSelector({
  models,
  selectedModelId,
  onSelectModel,
  showAuto = true,
  allowCreditPicks = true,
  onCustomize,
  onClose,
  reasoning,
}: ModelSelectorProps) {
  const closeMenu = useMenuClose();
  const close = () => (onClose ?? closeMenu)?.();
  const rows = useKeptRows(models);
  const [editedId, setEditedId] = useState<string | null>(null);
  const usageQuota = useVornStore((state) => state.usageQuota);
  const bypassQuota = useVornStore((state) => state.bypassQuota);
  const isLocked = useVornStore(planLocksAuto);
  const gate = deriveQuotaGate(usageQuota, bypassQuota);
  const choose = (modelId: string | null) => {
    onSelectModel(modelId);
    close();
  };

  const drawRow = (model: ModelOption) => {
    const { modelId } = model;
    const reason = disabledReason(model, { gate, isLocked, allowCreditPicks });
    const reasons = reason === undefined && model.supportsReasoning ? reasoning : undefined;
    const thinkingOn = !model.hasThinkingToggle || reasoning?.thinkingFor(modelId) === true;
    const effort = reasoning?.effortFor(modelId);
    const pro = model.supportsReasoningPro && reasoning?.proFor(modelId) === true;
    const tag = reasons && reasoningTag(model, thinkingOn, effort);
    const isEdited = editedId === modelId;
    const isEditable = model.hasThinkingToggle || model.reasoningEfforts.length > 0;
    return (
      <RichRow
        key={modelId}
        icon={<ModelBrandIcon brand={brandForModelId(modelId)} size={15} />}
        label={model.name}
        labelSuffix={tag && pro ? `${tag} · Pro` : tag}
        labelFade
        isSelected={modelId === selectedModelId}
        disabled={reason !== undefined}
        metaOpen={isEdited}
        onClick={() => choose(modelId)}
        hoverDelay={400}
        detailSuppressed={editedId !== null}
        detailMinWidth={DETAIL_WIDTH}
        detailMaxWidth={DETAIL_WIDTH}
        detailContent={
          <ModelDetailContent
            model={model}
            disabledReason={reason}
            disabledSeverity={gate.bothBlocked ? 'error' : 'warning'}
          />
        }
        meta={
          reasons &&
          isEditable &&
          ((hovered) => (
            <ReasoningEditButton
              model={model}
              thinkingOn={thinkingOn}
              setThinking={(on) => reasons.setThinkingFor(modelId, on)}
              effort={effort}
              setEffort={(next) => reasons.setEffortFor(modelId, next)}
              pro={pro}
              setPro={(next) => reasons.setProFor(modelId, next)}
              hovered={hovered}
              open={isEdited}
              onToggle={() => setEditedId(isEdited ? null : modelId)}
              // By now, another row may be edited.
              onClose={() => setEditedId((current) => (current === modelId ? null : current))}
              onCommit={() => onSelectModel(modelId)}
            />
          ))
        }
      />
    );
  };

  const premium = rows.filter(({ tier }) => tier === 'premium');
  const standard = rows.filter(({ tier }) => tier === 'standard');
  const drawn = useDeferredValue(rows.length, FIRST_ROWS);
  return (
    <>
      {showAuto && (
        <MenuButton
          icon={<Sparkles size={15} />}
          label="Auto"
          isSelected={selectedModelId === null}
          onClick={() => choose(null)}
        />
      )}
      {showAuto && rows.length > 0 && <MenuDivider />}
      {premium.length > 0 && <MenuHeader>Premium</MenuHeader>}
      {premium.slice(0, drawn).map(drawRow)}
      {premium.length > 0 && standard.length > 0 && <MenuDivider />}
      {standard.length > 0 && <MenuHeader>Standard</MenuHeader>}
      {standard.slice(0, Math.max(drawn - premium.length, 0)).map(drawRow)}
      {onCustomize && (
        <>
          <MenuDivider />
          <MenuButton
            icon={<SlidersHorizontal size={15} />}
            label="Customize models"
            onClick={() => {
              close();
              onCustomize();
            }}
          />
        </>
      )}
    </>
  );
}

/**
 * Opening the menu reloads the models. Rows keep the order of the first list, so that none moves under the pointer, but
 * show the latest data.
 */
function useKeptRows(models: readonly ModelOption[]) {
  const [opened, setOpened] = useState(models);
  if (opened.length === 0 && models.length > 0) setOpened(models);
  return opened.map((row) => models.find(({ modelId }) => modelId === row.modelId) ?? row);
}

/** Returns what follows a model's name in the menu: how the model reasons. */
export function reasoningTag(model: ModelOption, thinkingOn: boolean, effort: string | undefined): string | undefined {
  if (!model.supportsReasoning || (model.hasThinkingToggle && !thinkingOn)) return;
  if (model.reasoningEfforts.length === 0) return thinkingOn ? 'Thinking' : undefined;
  const used = effort ?? model.defaultReasoningEffort;
  return used && used !== 'none' ? effortLabel(used) : undefined;
}
