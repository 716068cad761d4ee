import type { HttpPort } from './http-port';
import { getSettings, setSelected, updateSettings } from './settings';
import { nullableString, parseEnvelope } from './wire';
import { z } from './z';

/** A model that the user can pick. */
export const ModelOptionSchema = z
  .object({
    model_id: z.string(),
    name: z.string(),
    tier: z.enum(['standard', 'premium']),
    supports_vision: z.boolean(),
    supports_reasoning: z.boolean().default(false),
    reasoning_efforts: z.array(z.string()).default([]),
    has_thinking_toggle: z.boolean().default(false),
    supports_reasoning_pro: z.boolean().default(false),
    default_reasoning_effort: nullableString,
    price_per_m_input_tokens: z.string().optional(),
    price_per_m_output_tokens: z.string().optional(),
    funding: z.enum(['quota', 'none']).optional(),
    pinnable: z.boolean().default(false),
  })
  .transform((wire) => ({
    modelId: wire.model_id,
    name: wire.name,
    tier: wire.tier,
    supportsVision: wire.supports_vision,
    supportsReasoning: wire.supports_reasoning,
    reasoningEfforts: wire.reasoning_efforts,
    /** Without the toggle, a model that supports reasoning always reasons. */
    hasThinkingToggle: wire.has_thinking_toggle,
    supportsReasoningPro: wire.supports_reasoning_pro,
    defaultReasoningEffort: wire.default_reasoning_effort ?? undefined,
    /** Dollars for a million tokens, as decimal numbers. */
    pricePerMInputTokens: wire.price_per_m_input_tokens,
    pricePerMOutputTokens: wire.price_per_m_output_tokens,
    funding: wire.funding,
    /** Whether a user whose plan chooses the model by itself may still pick this one. */
    pinnable: wire.pinnable,
  }));
export type ModelOption = z.infer<typeof ModelOptionSchema>;

async function list(http: HttpPort): Promise<ModelOption[]> {
  return parseEnvelope(await http.json('GET', '/api/models'), 'models', z.array(ModelOptionSchema));
}

export const models = Object.freeze({ getSettings, list, setSelected, updateSettings });
