import { type ModelOption, ModelOptionSchema } from '@vorn/gateway-api/models';
import { type ReactNode, useState } from 'react';
import { MENU_SURFACE } from '../../components/ui/menus/menu-rows';
import { ModelDetailContent } from './model-detail-content';
import { ReasoningSettings } from './reasoning-settings';

export const title = 'Models';

const model = (name: string, fields: object = {}): ModelOption =>
  ModelOptionSchema.parse({
    model_id: name.toLowerCase().replaceAll(' ', '-'),
    name,
    tier: 'standard',
    supports_vision: false,
    price_per_m_input_tokens: '0.20',
    price_per_m_output_tokens: '0.65',
    ...fields,
  });

const ouzel = model('Tamsel Ouzel 3', {
  tier: 'premium',
  funding: 'quota',
  supports_reasoning: true,
  has_thinking_toggle: true,
  supports_reasoning_pro: true,
  reasoning_efforts: ['low', 'medium', 'high'],
});
const dunnock = model('Dunnock 8B instruct, the smallest of them all', { price_per_m_output_tokens: undefined });

export default function ModelSamples() {
  return (
    <div className="flex flex-wrap items-start gap-3">
      <Surface width={240}>
        <ModelDetailContent model={ouzel} />
      </Surface>
      <Surface width={240}>
        <ModelDetailContent model={dunnock} disabledReason="No usage available for this model." />
      </Surface>
      <Surface width={240}>
        <ModelDetailContent
          model={dunnock}
          disabledReason="Plan usage exhausted. Both standard and premium are at the limit."
          disabledSeverity="error"
        />
      </Surface>
      <Reasoning />
    </div>
  );
}

const Surface = ({ width, children }: { width: number; children: ReactNode }) => (
  <div style={{ width }} className="rounded-menu border-line bg-popover-bg shadow-popover border p-3">
    {children}
  </div>
);

function Reasoning() {
  const [thinkingOn, setThinking] = useState(true);
  const [effort, setEffort] = useState<string>();
  const [pro, setPro] = useState(true);
  return (
    <div className={`flex w-44 flex-col ${MENU_SURFACE}`}>
      <ReasoningSettings model={ouzel} {...{ thinkingOn, setThinking, effort, setEffort, pro, setPro }} />
    </div>
  );
}
