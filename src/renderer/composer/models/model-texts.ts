import type { ModelOption } from '@vorn/gateway-api/models';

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

/** Returns what follows a model's name in the menu: how the model reasons. */
export function reasoningTag(model: ModelOption, thinkingOn: boolean, effort: string | undefined): string | undefined {
  if (!model.supportsReasoning || (model.hasThinkingToggle && !thinkingOn)) return;
  if (model.reasoningEfforts.length === 0) return thinkingOn ? 'Thinking' : undefined;
  const used = effort ?? model.defaultReasoningEffort;
  return used && used !== 'none' ? effortLabel(used) : undefined;
}

export function formatPricePerMillion(price: string | undefined): string {
  if (price === undefined) return '—';
  const dollars = Number(price);
  // Rounded up a little, since 1.005 is slightly less as a binary number.
  const shown = Number.isFinite(dollars) ? Math.round(dollars * 100 * (1 + Number.EPSILON)) / 100 : price;
  return `$${shown}/million tok`;
}
