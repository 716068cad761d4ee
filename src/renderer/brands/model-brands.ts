/** Who makes the models, by what their ids begin with. The first that fits counts. */
const PREFIXES = [
  ['claude-', 'anthropic'],
  ['gpt-', 'openai'],
  ['kimi-', 'moonshot'],
  ['moonshotai/', 'moonshot'],
  ['minimax-', 'minimax'],
  ['minimax/', 'minimax'],
  ['deepseek-', 'deepseek'],
  ['deepseek/', 'deepseek'],
  ['qwen', 'qwen'],
  ['glm-', 'zai'],
  ['z-ai/', 'zai'],
  ['grok-', 'xai'],
  ['x-ai/', 'xai'],
  ['muse-', 'meta'],
  ['meta-llama/', 'meta'],
  ['gemini-', 'google'],
  ['google/', 'google'],
  ['tamsel-', 'tamsel'],
] as const;

/**
 * The keys define `ModelBrand`, so a maker is added here before a prefix can lead to it.
 */
const NAMES = {
  anthropic: 'Anthropic',
  openai: 'OpenAI',
  moonshot: 'Moonshot AI',
  minimax: 'MiniMax',
  deepseek: 'DeepSeek',
  qwen: 'Qwen',
  zai: 'Z.ai',
  xai: 'xAI',
  meta: 'Meta',
  google: 'Google',
  tamsel: 'Tamsel',
  unknown: 'Unknown maker',
};

export type ModelBrand = keyof typeof NAMES;

/**
 * In the order of `NAMES`, with `unknown` among them.
 */
export const MODEL_BRANDS = Object.keys(NAMES) as ModelBrand[];

/**
 * Compares in lower case, as the prefixes are written: `Claude-Steady` becomes `claude-steady` and
 * fits `claude-`. An id that fits no prefix, even an empty one, gives `unknown`.
 */
export function brandForModelId(modelId: string): ModelBrand {
  const id = modelId.toLowerCase();
  return PREFIXES.find(([prefix]) => id.startsWith(prefix))?.[1] ?? 'unknown';
}

export const brandDisplayName = (brand: ModelBrand) => NAMES[brand];
