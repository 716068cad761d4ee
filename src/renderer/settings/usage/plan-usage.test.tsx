import { SessionSchema } from '@vorn/gateway-api/session';
import { UsageQuotaSchema } from '@vorn/gateway-api/usage';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useStore } from '../../store/app-store';
import { api } from '../../store/gateway/api';
import { openTestWindow } from '../../store/test-window';
import { PlanUsageContent } from './plan-usage';

async function open(user: object) {
  vi.spyOn(console, 'error').mockReturnValue(); // the gateway knows of no usage yet
  const openExternal = vi.fn();
  vi.stubGlobal('desktopBridge', { openExternal });
  const window = openTestWindow({ store: useStore });
  window.setDomain({ user: SessionSchema.parse({ user, client: {} }).user });
  const { unmount, container } = await render(<PlanUsageContent />);
  onTestFinished(unmount); // before the session ends
  return { ...window, openExternal, text: () => container.textContent };
}

const manage = page.getByRole('button', { name: 'Manage' });

test('a plan that is paid for is managed in the browser', async () => {
  const portal = vi.spyOn(api.billing, 'portal').mockRejectedValueOnce(new Error('no answer'));
  portal.mockResolvedValueOnce('https://pay.example/ada');
  const { text, openExternal, app } = await open({ plan: 'pro', has_billing_account: true });
  expect(text()).toContain('Pro PlanManage your subscription, payment method, and invoices');
  await manage.click();
  await expect.poll(() => app().toasts).toMatchObject([{ type: 'error', title: 'Could not open billing' }]);
  await manage.click();
  await expect.poll(() => openExternal.mock.calls).toEqual([['https://pay.example/ada']]);
});

test('who pays nothing sees how much they may use, once that is known', async () => {
  const { text, setDomain } = await open({});
  await expect.element(manage).not.toBeInTheDocument();
  expect(text()).toContain('-Vorn is free to use within the monthly usage limits');
  const limits = (standard: string, premium: string, resets: string) =>
    `LimitsStandard${standard}Premium${premium}ResetsUsage counters return to zero on this date${resets}`;
  expect(text()).toContain(limits('-', '-', '-'));
  const period = { period_start: '2026-02-05T12:00:00Z', period_end: '2026-03-05T12:00:00Z', promo: null };
  const usageQuota = UsageQuotaSchema.parse({ ...period, standard: { usage_pct: 99.9 }, premium: { usage_pct: 120 } });
  setDomain({ usageQuota });
  await expect.poll(text).toContain(limits('99%', '120%', 'March 5, 2026'));
});
