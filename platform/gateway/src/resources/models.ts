import type { Gateway } from '../server/gateway';
import { GatewayError } from '../server/gateway-error';

export interface Model {
  model_id: string;
  name: string;
  tier: 'standard' | 'premium';
  supports_vision: boolean;
  supports_reasoning: boolean;
  reasoning_efforts: readonly string[];
  has_thinking_toggle: boolean;
  supports_reasoning_pro: boolean;
  default_reasoning_effort: string | null;
  /** Prices in dollars, as decimal texts. */
  price_per_m_input_tokens: string;
  price_per_m_output_tokens: string;
  /** Whether users can choose the model even if their plan leaves the choice to the service. */
  pinnable: boolean;
}

const noReasoning = {
  supports_reasoning: false,
  reasoning_efforts: [],
  has_thinking_toggle: false,
  supports_reasoning_pro: false,
  default_reasoning_effort: null,
};

/** The models. The first is used where no model was chosen. */
export const models: readonly [Model, ...Model[]] = [
  {
    model_id: 'tamsel-steady',
    name: 'Tamsel Steady',
    tier: 'standard',
    supports_vision: true,
    supports_reasoning: true,
    reasoning_efforts: ['low', 'medium', 'high'],
    has_thinking_toggle: true,
    supports_reasoning_pro: false,
    default_reasoning_effort: 'medium',
    price_per_m_input_tokens: '1.00',
    price_per_m_output_tokens: '5.00',
    pinnable: false,
  },
  {
    ...noReasoning,
    model_id: 'tamsel-swift',
    name: 'Tamsel Swift',
    tier: 'standard',
    supports_vision: false,
    price_per_m_input_tokens: '0.20',
    price_per_m_output_tokens: '0.80',
    pinnable: true,
  },
  {
    model_id: 'tamsel-deep',
    name: 'Tamsel Deep',
    tier: 'premium',
    supports_vision: true,
    supports_reasoning: true,
    reasoning_efforts: ['low', 'medium', 'high', 'max'],
    has_thinking_toggle: false,
    supports_reasoning_pro: true,
    default_reasoning_effort: 'high',
    price_per_m_input_tokens: '5.00',
    price_per_m_output_tokens: '25.00',
    pinnable: false,
  },
];

/** Returns a model. The first stands in for one that no longer exists. */
export const modelFor = (id: string | null) => models.find(({ model_id }) => model_id === id) ?? models[0];

export function needModel(id: string): Model {
  const model = modelFor(id);
  if (model.model_id !== id) throw new GatewayError(400, 'MODEL_NOT_FOUND', `There is no model "${id}" any more.`);
  return model;
}

/** `isUsedUp` tells whether a tier of the user's plan is used up. */
export function serveModels({ http }: Gateway, isUsedUp: (userId: string, tier: Model['tier']) => boolean) {
  http.on('GET /api/models', (_, { userId }) => ({
    models: models.map((model) => ({ ...model, funding: isUsedUp(userId, model.tier) ? 'none' : 'quota' })),
  }));
}
