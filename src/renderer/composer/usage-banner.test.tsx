import type { UsageQuota } from '@vorn/gateway-api/usage';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useStore } from '../store/app-store';
import { openTestWindow } from '../store/test-window';
import { UsageBanner } from './usage-banner';

test('says that the plan is used up once both of its tiers are', async () => {
  const { app, setDomain } = openTestWindow({ store: useStore });
  const { unmount, container } = await render(<UsageBanner />);
  onTestFinished(unmount); // before the session ends
  const use = (standard: number, premium: number) =>
    setDomain({ usageQuota: { standard: { usagePct: standard }, premium: { usagePct: premium } } as UsageQuota });
  use(100, 104);
  await vi.waitFor(() => expect(container.textContent).toBe("You have exhausted your plan's usage limits."));
  await page.getByRole('button', { name: 'usage' }).click();
  expect(app().appView).toEqual({ type: 'settings', tab: 'plan' });
  use(100, 99);
  await vi.waitFor(() => expect(container.textContent).toBe(''));
});
