import { isListOf, isText } from '../server/fields';
import type { Gateway } from '../server/gateway';
import type { Integrations } from './integrations';
import { cite, type OutsideItem, outsideItems } from './outside-world';

/** The service that must be connected to read an item. Web pages need none. */
const connectors: Readonly<Record<OutsideItem['kind'], string | null>> = {
  github_pr: 'github',
  linear: 'linear',
  url: null,
};

/** Returns the outside things that the agent can look up for a user. */
export const itemsFor = (userId: string, integrations: Integrations): OutsideItem[] =>
  outsideItems.filter(({ kind }) => {
    const connector = connectors[kind];
    return !connector || integrations.works(userId, connector);
  });

/** Serves the records that references to outside things stand for. */
export function serveReferences({ http, clock }: Gateway, integrations: Integrations) {
  http.on('POST /api/references/resolve tokens force include', ({ body }, { userId }) => {
    const include = body.get('include', isListOf(isText));
    const known = itemsFor(userId, integrations);
    return {
      items: body.need('tokens', isListOf(isText)).flatMap((token) => {
        const item = known.find(({ kind, key }) => token === key || token === `${kind}:${key}`);
        if (!item) return [];
        return [{ token, ...cite(item), ...(include && { facets: pick(item.facets, include, clock.timestamp()) }) }];
      }),
    };
  });
}

function pick(facets: OutsideItem['facets'], names: readonly string[], fetched_at: string) {
  const asked = Object.entries(facets).filter(([name]) => names.includes(name));
  return Object.fromEntries(asked.map(([name, data]) => [name, { data, fetched_at }]));
}
