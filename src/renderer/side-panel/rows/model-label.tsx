import { ModelBrandIcon } from '../../brands/model-brand-icon';
import { brandForModelId } from '../../brands/model-brands';
import { useVornStore } from '../../store/session/session-scope';

/** What people know the model as; its id where nobody has named it. */
export const useModelName = (modelId: string | null) =>
  useVornStore(({ availableModels }) => availableModels.find((one) => one.modelId === modelId)?.name ?? modelId);

/** Which model is at work, at the end of a line. A narrow card has its mark alone. */
export function ModelLabel({ modelId, name }: { modelId: string; name: string }) {
  return (
    <span className="text-faint ml-auto flex shrink-0 items-center gap-1.5 pl-3 @max-[240px]:w-5 @max-[240px]:justify-center @max-[240px]:pl-0">
      <ModelBrandIcon brand={brandForModelId(modelId)} size={12} />
      <span className="@max-[240px]:hidden">{name}</span>
    </span>
  );
}
