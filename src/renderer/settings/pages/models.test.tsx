/*
 * Tests the models page against a made-up gateway, and the function that builds a subagent
 * selection on its own. The gateway keeps its settings in one variable, into which each accepted
 * PATCH is merged. The page tests click through menus and switches and poll that variable, or look
 * at the buttons where nothing must be saved. The table at the end calls the function directly,
 * without a page.
 */
import type { GatewayCall } from '@vorn/client-core/store/test-store';
import { ModelOptionSchema } from '@vorn/gateway-api/models';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useStore } from '../../store/app-store';
import { openTestWindow } from '../../store/test-window';
import { buildSubagentSelection, ModelsContent } from './models';
import '../../styles/app.css';

/**
 * The id is the name in lower case, so "Ouzel" gets "ouzel". Later fields override the defaults,
 * as its tier does.
 */
const model = (name: string, fields: object = {}) => ({
  model_id: name.toLowerCase(),
  name,
  tier: 'standard',
  supports_vision: false,
  funding: 'quota',
  ...fields,
});
const reasons = { supports_reasoning: true, reasoning_efforts: ['low', 'high'], default_reasoning_effort: 'high' };
const models = [
  model('Ouzel', { ...reasons, tier: 'premium' }),
  model('Wren', { ...reasons, has_thinking_toggle: true }),
  model('Dunnock'),
];
const subagent = { model_id: 'dunnock', enable_thinking: false, reasoning_effort: null, reasoning_pro: false };

let settings: object;
/**
 * While true, a PATCH fails and leaves the settings as they were.
 */
let isRefused = false;

beforeEach(async () => {
  await page.viewport(1000, 700);
  settings = {
    has_completed_onboarding: true,
    model_id: 'gone',
    hidden_models: ['ouzel'],
    subagent_selection: subagent,
  };
  isRefused = false;
});

async function open() {
  const answer = ({ method, path, body }: GatewayCall) => {
    if (path === '/api/models') return { models };
    if (path !== '/api/settings') return { integrations: [] };
    // Has to come before the merge below, so that a refused change leaves no trace.
    if (method === 'PATCH' && isRefused) throw new Error('refused');
    // Only the fields that were sent change, as the others are spread in from before.
    if (method === 'PATCH') settings = { ...settings, ...(body as object) };
    return settings;
  };
  const window = openTestWindow({ store: useStore, answer });
  // The settings are there before the page is drawn, so that no test sees it without them.
  await window.domain().fetchUserSettings();
  const { unmount } = await render(<ModelsContent />);
  onTestFinished(unmount); // before the session ends
  return window;
}

/**
 * Exact, so that "Thinking" or "Auto" doesn't match a longer name.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
/**
 * Looks only inside the menu, since the trigger and the switches carry the names of models too.
 */
const row = (name: string | RegExp) => page.getByRole('region', { name: 'Menu' }).getByRole('button', { name });
const subagentMenu = () => button(/^Default subagent model/);

test('the default model of new chats is chosen from all models, or left to the service', async () => {
  await open();
  // No model has the id "gone", so the trigger shows the id itself.
  await button('Default model gone').click();
  await row(/logo Ouzel/).click();
  await expect.poll(() => settings).toMatchObject({ model_id: 'ouzel' });
  await button('Default model Ouzel').click();
  await row('Auto').click();
  await expect.poll(() => settings).toMatchObject({ model_id: null });
});

test('the composer offers what is switched on', async () => {
  await open();
  const ouzel = page.getByRole('switch', { name: 'Ouzel' });
  await expect.element(ouzel).not.toBeChecked();
  await ouzel.click();
  await page.getByRole('switch', { name: 'Wren' }).click();
  // Ouzel has left the list and Wren has joined it, in two separate changes.
  await expect.poll(() => settings).toMatchObject({ hidden_models: ['wren'] });
  await expect.element(ouzel).toBeChecked();
});

test('how a model thinks is saved once subagents run on it, and from then on at once', async () => {
  await open();
  const thinking = button('Thinking');
  const selection = () => (settings as { subagent_selection: object }).subagent_selection;
  await subagentMenu().click();
  // Subagents need a definite model, so their menu has no such row.
  await expect.element(button('Auto')).not.toBeInTheDocument();
  await button('Edit reasoning of Wren').click();
  await thinking.click();
  await expect.element(thinking).toHaveAttribute('aria-pressed', 'true');
  // Subagents still run on Dunnock, so thinking for Wren is only staged in the page.
  expect(selection()).toEqual(subagent);
  // Choosing an effort also selects the model, so one save carries Wren, the staged thinking and
  // the effort.
  await button('Low').click();
  const slowly = { model_id: 'wren', enable_thinking: true, reasoning_effort: 'low', reasoning_pro: false };
  await expect.poll(selection).toEqual(slowly);
  await thinking.click();
  // Without thinking there is no effort to save, and "low" goes back to null.
  await expect.poll(selection).toEqual({ ...slowly, enable_thinking: false, reasoning_effort: null });
  isRefused = true;
  vi.spyOn(console, 'error').mockReturnValue();
  await thinking.click();
  // The refused change is dropped, and the button shows the saved state again.
  await expect.element(thinking).toHaveAttribute('aria-pressed', 'false');
});

const switched = { ...reasons, has_thinking_toggle: true, supports_reasoning_pro: true };

// Each row has the model's abilities, what was staged, and the expected thinking, effort and pro.
// A model without a toggle thinks even when told not to, and then gets its default effort, "high".
test.each([
  ['thinks always', reasons, { thinking: false }, [true, 'high', false]],
  ['knows the effort no more', reasons, { effort: 'extreme' }, [true, undefined, false]],
  ['was not told to think', switched, { effort: 'low', pro: true }, [false, undefined, false]],
  ['was told all', switched, { thinking: true, effort: 'low', pro: true }, [true, 'low', true]],
  ['never thinks', {}, { thinking: true, effort: 'low', pro: true }, [false, undefined, false]],
])('subagents on a model that %s', (_, fields, staged, expected) => {
  // The schema turns fields as the gateway sends them, such as model_id, into those the page
  // reads, such as modelId.
  const option = ModelOptionSchema.parse(model('Finch', fields));
  const { enableThinking, reasoningEffort, reasoningPro } = buildSubagentSelection(option, staged);
  expect([enableThinking, reasoningEffort, reasoningPro]).toEqual(expected);
});
