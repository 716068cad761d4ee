/*
 * Registers one route for the owner whose body fields each bring about a rare state, such as a
 * running promo or a used-up quota. Some fields act once on a shared service, while the others are
 * applied to each entry of `people` in turn. The fields are independent, so one request can
 * combine several.
 */
import { isFlag, isListOf, isNumber, isOneOf, isText } from '../server/fields';
import type { Gateway } from '../server/gateway';
import type { Accounts } from './accounts';
import type { Briefings } from './briefings';
import { entries } from './changelog';
import type { Integrations } from './integrations';
import type { Jobs } from './jobs';
import { models } from './models';
import { people } from './people';
import type { Settings } from './settings';
import type { Thread, Threads } from './threads';
import { monthlyDollars } from './usage';
import type { Workspaces } from './workspaces';

const HOUR_MS = 3_600_000;

interface Work {
  accounts: Accounts;
  settings: Settings;
  integrations: Integrations;
  threads: Threads;
  workspaces: Workspaces;
  jobs: Jobs;
  briefings: Briefings;
}

/** Lets the gateway's owner trigger things that rarely happen, for tests and development. */
export function serveOccasions(
  { http, users, clock, newId }: Gateway,
  { accounts, settings, integrations, threads, workspaces, jobs, briefings }: Work,
) {
  /** Adds archived threads in pairs that share a workspace and a subagent. Each pair is an hour older than the last. */
  function addArchive(userId: string, count: number) {
    const deviceId = newId(); // the id of a device that doesn't exist any more
    // With a count of 3, the loop runs for 1 and 3. The first round adds old threads 1 and 2 and a
    // helper, dated one hour ago. The second adds old thread 3 and a helper, dated three hours
    // ago, without a partner, since 3 < 3 is false. Helpers don't count towards `count`.
    for (let number = 1; number <= count; number += 2) {
      const then = new Date(clock.now() - number * HOUR_MS).toISOString();
      const times = { created_at: then, completed_at: then, last_interaction_at: then };
      const about = { status: 'completed', archived: true, ...times } as const;
      // `more` is spread last, so it can override any default before it.
      const begin = (title: string, more: Partial<Thread> = {}) =>
        workspaces.beginThread(userId, deviceId, { id: newId(), title, prompt: title, ...about, ...more });
      // The first thread's id also serves as the workspace id in the calls below.
      const { id } = begin(`Old thread ${number}`);
      if (number < count) begin(`Old thread ${number + 1}`, { workspace_id: id });
      begin(`Helper ${number}`, { workspace_id: id, kind: 'subagent', parent_task_id: id });
      workspaces.records.change(userId, id, { status: 'archived' });
    }
  }

  http.onOwner(
    'POST /_occasions unseenAnnouncement promoHours usedUp expireSignIn archivedThreads failBriefing skipOutput',
    ({ body }) => {
      const isUnseen = body.get('unseenAnnouncement', isFlag) ?? false;
      if (body.get('failBriefing', isFlag)) briefings.failOnce();
      jobs.output.skip(body.get('skipOutput', isNumber) ?? 0);
      const expired = body.get('expireSignIn', isText);
      if (expired !== null) integrations.expire(expired);
      const archived = body.get('archivedThreads', isNumber) ?? 0;
      const promoHours = body.get('promoHours', isNumber);
      const usedUp = body.get('usedUp', isListOf(isOneOf('standard', 'premium')));
      const announced = entries.find(({ announce }) => announce);
      for (const { id } of people) {
        addArchive(id, archived);
        if (isUnseen && announced) {
          // The last visit is set a day before the announcement came out, so the announcement is
          // newer than what the user has seen.
          const dayBefore = Date.parse(announced.published_at) - 24 * HOUR_MS;
          settings.change(id, { last_seen_changelog_at: new Date(dayBefore).toISOString() });
        }
        if (promoHours !== null) {
          const expires_at = new Date(clock.now() + promoHours * HOUR_MS).toISOString();
          // Zero or fewer hours end a promo, while leaving the field out keeps the account as it
          // is.
          accounts.change(id, { promo: promoHours > 0 ? { plan: 'max', expires_at } : null });
        }
        // Both tiers are visited once `usedUp` is given, so a tier that isn't named goes back to a
        // cost of 0. For ['premium'], standard gets 0 and premium its full monthly amount. An
        // empty list resets both.
        for (const tier of usedUp ? (['standard', 'premium'] as const) : []) {
          const model = models.find((model) => model.tier === tier) ?? models[0];
          const dollars = usedUp?.includes(tier) ? monthlyDollars[accounts.get(id).plan][tier] : 0;
          threads.costs.pretend(id, model, dollars, new Date(clock.now()).toISOString());
          // The event is appended just for tiers that were named, not for those reset to 0.
          if (!usedUp?.includes(tier)) continue;
          users.append(id, { type: 'account.quota_exhausted', payload: { tier }, provenance: { actor: 'system' } });
        }
      }
    },
  );
}
