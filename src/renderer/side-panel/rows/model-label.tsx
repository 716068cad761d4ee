import { ModelBrandIcon } from '../../brands/model-brand-icon';
import { brandForModelId } from '../../brands/model-brands';
import { useVornStore } from '../../store/session/session-scope';

/** Returns a model's name, or its id if it has none. */
export const useModelName = (modelId: string | null) =>
  useVornStore(({ availableModels }) => availableModels.find((one) => one.modelId === modelId)?.name ?? modelId);

/** Names the model at the end of a line. In a narrow card, only the mark of the model's maker shows. */
export function ModelLabel({ modelId, name }: { modelId: string; name: string }) {
  return (
    <span className="text-faint ml-auto flex shrink-0 items-center gap-1.5 pl-3 @max-[240px]:w-5 @max-[240px]:justify-center @max-[240px]:pl-0">
      <ModelBrandIcon brand={brandForModelId(modelId)} size={12} />
      <span className="@max-[240px]:hidden">{name}</span>
    </span>
  );
}
