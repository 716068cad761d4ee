/*
 * Changes a user's plan through a page in the browser. The portal route answers with a URL from
 * `openPortal`, the page offers one button for each plan, and `finish` receives the value of the
 * pressed button and applies it to the account.
 */
import { html } from '../server/browser-page';
import { serveErrand } from '../server/errands';
import { isOneOf } from '../server/fields';
import type { Gateway } from '../server/gateway';
import { type Accounts, plans } from './accounts';

const isPlan = isOneOf(...plans);

/** Serves the page on which people choose their plan. Nothing has to be paid here. */
export function serveBilling(gateway: Gateway, accounts: Accounts) {
  const { http, users } = gateway;
  const openPortal = serveErrand<string>(gateway, {
    path: '/billing',
    title: () => 'Your plan',
    form: (userId) => html`
<p>You are on the plan “${accounts.get(userId).plan}”. On this machine, every plan is free of charge.</p>
${plans.map((plan) => html`<button name="choice" value="${plan}">${plan}</button>`)}`,
    finish(userId, plan) {
      // Read before the change, since the event names both the old plan and the new one.
      const from_plan = accounts.get(userId).plan;
      // The choice arrives as a plain string, so it must be one of `plans` to be stored. Choosing
      // “pro” while on “pro” changes nothing and appends no event.
      if (isPlan(plan) && plan !== from_plan) {
        accounts.change(userId, { plan });
        const payload = { from_plan, to_plan: plan };
        users.append(userId, { type: 'account.plan_changed', payload, provenance: { actor: 'system' } });
      }
      return 'billing/complete';
    },
  });

  http.on('POST /api/billing/portal', (request, { userId }) => ({ url: openPortal(request, userId) }));
}
