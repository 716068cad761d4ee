/*
 * Turns recorded costs into percentages of a plan's monthly limits and serves them for the current
 * month, as a graph and by model. Costs are picked by period and tier, and shareOf then sets their
 * dollars against the limit for the user's plan and the model's tier. Nothing is cached: each
 * request goes through the user's cost list again. The function that serveUsage returns uses the
 * same sum as the monthly figures.
 */
import type { Gateway } from '../server/gateway';
import { GatewayError } from '../server/gateway-error';
import { isTimeZone, startOfDay, startOfMonth, startOfNextDay } from '../server/time-zones';
import type { Accounts, Plan } from './accounts';
import { dollarsFor, tokenKinds } from './costs';
import { type Model, modelFor, models } from './models';
import type { Settings } from './settings';
import type { Threads } from './threads';

type Tier = Model['tier'];

/**
 * Times in milliseconds. The start belongs to the period and the end doesn't, so a cost on the
 * border of two columns counts once.
 */
interface Period {
  start: number;
  end: number;
}

/** Limits what each tier may cost in a month, in dollars. */
export const monthlyDollars: Readonly<Record<Plan, Readonly<Record<Tier, number>>>> = {
  free: { standard: 4, premium: 1 },
  pro: { standard: 20, premium: 20 },
  max: { standard: 200, premium: 200 },
};

/** The granularities of a graph, with the length of a column in milliseconds. Days vary in length. */
const columnLengths = new Map([
  ['day', null],
  ['hour', 3_600_000],
  ['15min', 900_000],
  ['minute', 60_000],
]);

const MAX_COLUMNS = 10_000;

/** Serves how much of their plan people have used. Returns a function that tells whether a tier is used up. */
export function serveUsage({ http, clock }: Gateway, threads: Threads, accounts: Accounts, settings: Settings) {
  const { costs } = threads;
  // A tier of null takes the costs of every tier.
  const costsIn = (userId: string, { start, end }: Period, tier: Tier | null) =>
    costs.list(userId).filter(({ created_at, model_id }) => {
      const time = Date.parse(created_at);
      return start <= time && time < end && (tier === null || modelFor(model_id).tier === tier);
    });
  /** Returns the share in percent. It can exceed 100, since nothing is blocked. */
  const shareOf = (userId: string, { tier }: Model, dollars: number) =>
    (100 * dollars) / monthlyDollars[accounts.get(userId).plan][tier];
  // Each cost is measured against the limit of its own model's tier. With no tier given, shares of
  // different limits add up: on the free plan, 2 dollars of standard use and 0.50 of premium use
  // are 50 percent each and give 100.
  const usageIn = (userId: string, period: Period, tier: Tier | null) => ({
    usage_pct: costsIn(userId, period, tier).reduce(
      (sum, { model_id, dollar_cost }) => sum + shareOf(userId, modelFor(model_id), Number(dollar_cost)),
      0,
    ),
  });
  const currentPeriod = (userId: string): Period => {
    // The month begins at the user's local midnight, or in UTC if no time zone is set.
    const zone = settings.get(userId).timezone ?? 'UTC';
    return { start: startOfMonth(clock.now(), zone), end: startOfMonth(clock.now(), zone, 1) };
  };

  http.on('GET /api/tasks/{id}/costs', ({ params }, { userId }) => {
    const { id } = threads.records.get(userId, params.id);
    // Includes what the thread's direct subagents cost.
    return { costs: costs.list(userId).filter((cost) => cost.thread_id === id || cost.parent_task_id === id) };
  });

  http.on('GET /api/usage', (_, { userId }) => {
    const period = currentPeriod(userId);
    return {
      period_start: new Date(period.start).toISOString(),
      period_end: new Date(period.end).toISOString(),
      standard: usageIn(userId, period, 'standard'),
      premium: usageIn(userId, period, 'premium'),
      promo: accounts.get(userId).promo,
    };
  });

  http.on('GET /api/usage/graph?granularity&start&end&timezone&tier', ({ query }, { userId }) => ({
    points: readColumns(query).map((column) => ({
      period_start: new Date(column.start).toISOString(),
      ...usageIn(userId, column, readTier(query)),
    })),
  }));

  http.on('GET /api/usage/breakdown?start&end&tier', ({ query }, { userId }) => {
    const spent = costsIn(userId, readPeriod(query), readTier(query));
    // Filtering the model list keeps its order and leaves out models without costs in the period.
    const used = models.filter(({ model_id }) => spent.some((cost) => cost.model_id === model_id));
    return {
      models: used.map((model) => {
        const rows = spent.filter((cost) => cost.model_id === model.model_id);
        const parts = tokenKinds.map((kind) => {
          const tokens = rows.reduce((sum, cost) => sum + cost[`${kind}_tokens`], 0);
          // The percentage is computed from the summed tokens of one kind, not from the stored
          // dollar cost, which isn't split by kind here.
          return {
            [`${kind}_tokens`]: tokens,
            [`${kind}_pct`]: shareOf(userId, model, dollarsFor(model, kind, tokens)),
          };
        });
        // Merges the pair of fields of each token kind into one flat object.
        return Object.assign({ model_id: model.model_id }, ...parts);
      }),
    };
  });

  // Exactly 100 percent already counts as used up.
  return (userId: string, tier: Tier) => usageIn(userId, currentPeriod(userId), tier).usage_pct >= 100;
}

function readTier(query: URLSearchParams): Tier | null {
  const tier = query.get('tier');
  // A missing tier gives null, which means all tiers.
  if (tier === null || tier === 'standard' || tier === 'premium') return tier;
  throw invalid(`There is no tier "${tier}".`);
}

function readPeriod(query: URLSearchParams): Period {
  const start = Date.parse(query.get('start') ?? '');
  const end = Date.parse(query.get('end') ?? '');
  // Written as a negation so that a missing or unreadable time fails too: it parses to NaN, and
  // comparing with NaN is false.
  if (!(start < end)) throw invalid('"start" and "end" must be two times in this order.');
  return { start, end };
}

/** Reads the columns of a graph. They are aligned to the beginning of a day in the user's time zone. */
function readColumns(query: URLSearchParams): Period[] {
  const { start, end } = readPeriod(query);
  const zone = query.get('timezone') ?? 'UTC';
  const length = columnLengths.get(query.get('granularity') ?? 'day');
  // Null is the valid length of "day", so only undefined marks an unknown granularity.
  if (length === undefined || !isTimeZone(zone)) throw invalid('There is no such granularity or time zone.');
  const day = startOfDay(start, zone);
  const columns: Period[] = [];
  // Moves the start back to a column's edge, counted from local midnight: hourly columns from
  // 10:25 begin at 10:00, since 25 minutes remain after whole hours. Days go from midnight to
  // midnight, so they may last 23 or 25 hours. The last column keeps its full length even if it
  // passes the end.
  for (let next = length ? start - ((start - day) % length) : day; next < end; ) {
    const column = { start: next, end: length ? next + length : startOfNextDay(next, zone) };
    // push returns the new length, so a request that is too fine stops at column 10,001 instead of
    // filling the memory first.
    if (columns.push(column) > MAX_COLUMNS) throw invalid('This is too long a time for so fine a graph.');
    next = column.end;
  }
  return columns;
}

const invalid = (message: string) => new GatewayError(400, 'INVALID_REQUEST', message);
