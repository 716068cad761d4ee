import { isFlag, isListOf, isNumber, isOneOf } from '../server/fields';
import type { Gateway } from '../server/gateway';
import type { Accounts } from './accounts';
import type { Briefings } from './briefings';
import { entries } from './changelog';
import type { Costs } from './costs';
import type { Jobs } from './jobs';
import { models } from './models';
import { people } from './people';
import type { Settings } from './settings';
import { monthlyDollars } from './usage';

const HOUR_MS = 3_600_000;

/** Lets the gateway's owner bring about what the service does now and then. */
export function serveOccasions(
  { http, users, clock }: Gateway,
  accounts: Accounts,
  settings: Settings,
  costs: Costs,
  jobs: Jobs,
  briefings: Briefings,
) {
  http.onOwner('POST /_occasions', ({ body }) => {
    const isUnseen = body.get('unseenAnnouncement', isFlag) ?? false;
    if (body.get('failBriefing', isFlag)) briefings.failOnce();
    jobs.output.skip(body.get('skipOutput', isNumber) ?? 0);
    const promoHours = body.get('promoHours', isNumber);
    const usedUp = body.get('usedUp', isListOf(isOneOf('standard', 'premium')));
    const announced = entries.find(({ announce }) => announce);
    for (const { id } of people) {
      if (isUnseen && announced) {
        const dayBefore = Date.parse(announced.published_at) - 24 * HOUR_MS;
        settings.change(id, { last_seen_changelog_at: new Date(dayBefore).toISOString() });
      }
      if (promoHours !== null) {
        const expires_at = new Date(clock.now() + promoHours * HOUR_MS).toISOString();
        accounts.change(id, { promo: promoHours > 0 ? { plan: 'max', expires_at } : null });
      }
      for (const tier of usedUp ? (['standard', 'premium'] as const) : []) {
        const model = models.find((model) => model.tier === tier) ?? models[0];
        const dollars = usedUp?.includes(tier) ? monthlyDollars[accounts.get(id).plan][tier] : 0;
        costs.pretend(id, model, dollars, new Date(clock.now()).toISOString());
        if (!usedUp?.includes(tier)) continue;
        users.append(id, { type: 'account.quota_exhausted', payload: { tier }, provenance: { actor: 'system' } });
      }
    }
  });
}
