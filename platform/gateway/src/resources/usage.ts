import { now } from '../frame/clock';
import type { Gateway } from '../frame/gateway';
import { GatewayError } from '../frame/gateway-error';
import { isTimeZone, startOfDay, startOfMonth, startOfNextDay } from '../frame/time-zones';
import type { Accounts, Plan } from './accounts';
import { type Cost, dollarsFor, tokenKinds } from './costs';
import { findModel, type Model, models } from './models';
import type { Settings } from './settings';
import type { Threads } from './threads';

type Tier = Model['tier'];

interface Period {
  start: number;
  end: number;
}

/** What the models of a tier may cost in a month, in dollars. */
const limits: Readonly<Record<Plan, Readonly<Record<Tier, number>>>> = {
  free: { standard: 4, premium: 1 },
  pro: { standard: 20, premium: 20 },
  max: { standard: 200, premium: 200 },
};

/** The columns that a graph can have, by their length in milliseconds. Days differ in theirs. */
const columnLengths = new Map([
  ['day', null],
  ['hour', 3_600_000],
  ['15min', 900_000],
  ['minute', 60_000],
]);

/** How much people have used up of what their plan allows. */
export function serveUsage({ http }: Gateway, threads: Threads, accounts: Accounts, settings: Settings) {
  const { costs } = threads;
  const limitOf = (userId: string, tier: Tier) => limits[accounts.get(userId).plan][tier];
  const costsOf = (userId: string, tier: Tier, period: Period) =>
    costs.list(userId).filter((cost) => findModel(cost.model_id)?.tier === tier && isWithin(period, cost));

  http.on('GET /api/tasks/{id}/costs', ({ params }, { userId }) => {
    const { id } = threads.records.get(userId, params.id);
    return { costs: costs.list(userId).filter((cost) => cost.thread_id === id || cost.parent_task_id === id) };
  });

  http.on('GET /api/usage', (_, { userId }) => {
    const zone = settings.get(userId).timezone ?? 'UTC';
    const period = { start: startOfMonth(now(), zone), end: startOfMonth(now(), zone, 1) };
    const usageOf = (tier: Tier) => ({ usage_pct: percentOf(costsOf(userId, tier, period), limitOf(userId, tier)) });
    return {
      period_start: new Date(period.start).toISOString(),
      period_end: new Date(period.end).toISOString(),
      standard: usageOf('standard'),
      premium: usageOf('premium'),
      promo: null,
    };
  });

  http.on('GET /api/usage/graph', ({ query }, { userId }) => {
    const tier = readTier(query);
    const period = readPeriod(query);
    const spent = costsOf(userId, tier, period);
    const usageIn = (column: Period) =>
      percentOf(
        spent.filter((cost) => isWithin(column, cost)),
        limitOf(userId, tier),
      );
    return {
      points: readColumns(query, period).map((column) => ({
        period_start: new Date(column.start).toISOString(),
        usage_pct: usageIn(column),
      })),
    };
  });

  http.on('GET /api/usage/breakdown', ({ query }, { userId }) => {
    const tier = readTier(query);
    const spent = costsOf(userId, tier, readPeriod(query));
    const used = models.filter(({ model_id }) => spent.some((cost) => cost.model_id === model_id));
    return {
      models: used.map((model) => {
        const rows = spent.filter((cost) => cost.model_id === model.model_id);
        const shares = tokenKinds.map((kind) => {
          const tokens = rows.reduce((sum, cost) => sum + cost[`${kind}_tokens`], 0);
          const percent = (100 * dollarsFor(model, kind, tokens)) / limitOf(userId, tier);
          return { [`${kind}_tokens`]: tokens, [`${kind}_pct`]: percent };
        });
        return Object.assign({ model_id: model.model_id }, ...shares);
      }),
    };
  });
}

const isWithin = ({ start, end }: Period, { created_at }: Cost) =>
  start <= Date.parse(created_at) && Date.parse(created_at) < end;

/** It grows beyond 100, since nobody is cut off. */
const percentOf = (spent: readonly Cost[], limit: number) =>
  (100 * spent.reduce((sum, cost) => sum + Number(cost.dollar_cost), 0)) / limit;

function readTier(query: URLSearchParams): Tier {
  const tier = query.get('tier') ?? 'standard';
  if (tier !== 'standard' && tier !== 'premium') throw invalid(`There is no tier "${tier}".`);
  return tier;
}

function readPeriod(query: URLSearchParams): Period {
  const start = Date.parse(query.get('start') ?? '');
  const end = Date.parse(query.get('end') ?? '');
  if (!(start < end)) throw invalid('"start" and "end" must be two times in this order.');
  return { start, end };
}

/** They begin where the clocks of the user's time zone begin a day, and divide it from there. */
function readColumns(query: URLSearchParams, { start, end }: Period): Period[] {
  const zone = query.get('timezone') ?? 'UTC';
  const length = columnLengths.get(query.get('granularity') ?? 'day');
  if (length === undefined || !isTimeZone(zone)) throw invalid('There is no such granularity or time zone.');
  const day = startOfDay(start, zone);
  const columns: Period[] = [];
  for (let next = length ? start - ((start - day) % length) : day; next < end; ) {
    const column = { start: next, end: length ? next + length : startOfNextDay(next, zone) };
    columns.push(column);
    next = column.end;
  }
  return columns;
}

const invalid = (message: string) => new GatewayError(400, 'INVALID_REQUEST', message);
