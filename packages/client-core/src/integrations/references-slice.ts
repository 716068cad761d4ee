import { parseRefToken } from '@vorn/gateway-api/markers';
import { type ResolvedReference, references } from '@vorn/gateway-api/references';
import type { Slice } from '../store/vorn-store';

/** What a text can refer to: a page, a pull request, a note. */
export type Citable = Pick<ResolvedReference, 'kind' | 'id' | 'data'>;

interface ReferenceDetail {
  item: Citable | null;
  facets: ResolvedReference['facets'];
}

export interface ReferencesSlice {
  /** By token; null for one that the service doesn't know. */
  references: ReadonlyMap<string, Citable | null>;
  /** Tokens that have an answer, even if the service doesn't know them, are requested again only with `revalidate`. */
  resolveReferences(tokens: readonly string[], options?: { revalidate?: boolean }): Promise<void>;
  /** With `force`, the services themselves are asked. `include` names further facets. */
  resolveReferenceDetail(
    token: string,
    options?: { force?: boolean; include?: readonly string[] },
  ): Promise<ReferenceDetail>;
  /** Has the service prepare the details of a reference that the user may look at. */
  warmReference(token: string): void;
  resetReferencesRuntime(): void;
}

const RESOLVE_BATCH_MS = 50;
const MISS_RETRIES = 3;
const MISS_RETRY_MS = 4000;
const WARM_CONCURRENCY = 2;

/** Returns the facets that a reference's details show and its card does not. */
export function facetsForKind(kind: string | null): readonly string[] {
  if (kind === 'linear') return ['comments'];
  if (kind === 'github_pr') return ['checks', 'reviews', 'comments', 'threads', 'commits'];
  return [];
}

interface Batch {
  tokens: Set<string>;
  settled: Promise<void>;
}

export const createReferencesSlice: Slice<ReferencesSlice> = ({ ports, clock }) => {
  /** The batch that takes further tokens until it is sent. */
  let openBatch: Batch | null = null;
  const inFlight = new Map<string, Batch>();
  const misses = new Map<string, number>();
  const retryTimers = new Set<() => void>();
  const warmed = new Set<string>();
  let warmQueue: string[] = [];
  let warming = 0;

  return (set, get) => {
    const store = (items: Iterable<readonly [string, Citable | null]>) =>
      set((state) => ({ references: new Map([...state.references, ...items]) }));

    function enqueue(token: string): Promise<void> {
      const batch = inFlight.get(token) ?? openBatch ?? beginBatch();
      batch.tokens.add(token);
      inFlight.set(token, batch);
      return batch.settled;
    }

    function beginBatch(): Batch {
      const tokens = new Set<string>();
      const settled = new Promise<void>((resolve) => clock.after(RESOLVE_BATCH_MS, resolve)).then(async () => {
        if (openBatch === batch) openBatch = null;
        await send([...tokens]);
        for (const token of tokens) if (inFlight.get(token) === batch) inFlight.delete(token);
      });
      const batch = { tokens, settled };
      openBatch = batch;
      return batch;
    }

    async function send(tokens: string[]) {
      try {
        const resolved = await references.resolve(ports.http, { tokens });
        const items = new Map(resolved.map((reference) => [reference.token, toCitableItem(reference)]));
        store(tokens.map((token) => [token, items.get(token) ?? null]));
        for (const token of tokens) {
          if (items.has(token)) misses.delete(token);
          else if (inFlight.has(token)) noteMiss(token);
        }
      } catch (error) {
        ports.onHttpError('references.resolve', error);
      }
    }

    /** Asks again for a token that the service doesn't know: what the agent cites may be newer than the service's index. */
    function noteMiss(token: string) {
      const count = (misses.get(token) ?? 0) + 1;
      misses.set(token, count);
      if (count >= MISS_RETRIES) return;
      const cancel = clock.after(MISS_RETRY_MS, () => {
        retryTimers.delete(cancel);
        if (get().references.get(token) === null) void enqueue(token);
      });
      retryTimers.add(cancel);
    }

    async function warmNext() {
      if (warming >= WARM_CONCURRENCY) return;
      const token = warmQueue.shift();
      if (token === undefined) return;
      warming += 1;
      try {
        await references.resolve(ports.http, { tokens: [token], include: facetsForKind(parseRefToken(token).kind) });
      } catch (error) {
        ports.onHttpError('references.warm', error);
      }
      warming -= 1;
      await warmNext();
    }

    return {
      references: new Map(),

      async resolveReferences(tokens, { revalidate = false } = {}) {
        const wanted = new Set(tokens.filter((token) => revalidate || !get().references.has(token)));
        await Promise.all([...wanted].map(enqueue));
      },

      async resolveReferenceDetail(token, { force = false, include = [] } = {}) {
        try {
          const [resolved] = await references.resolve(ports.http, { tokens: [token], force, include });
          const item = resolved ? toCitableItem(resolved) : null;
          if (item || force) store([[token, item]]);
          return { item, facets: resolved?.facets ?? {} };
        } catch (error) {
          ports.onHttpError('references.resolve', error);
          return { item: null, facets: {} };
        }
      },

      warmReference(token) {
        if (warmed.has(token)) return;
        warmed.add(token);
        warmQueue.push(token);
        void warmNext();
      },

      resetReferencesRuntime() {
        openBatch = null;
        for (const cancel of retryTimers) cancel();
        for (const memory of [inFlight, misses, retryTimers, warmed]) memory.clear();
        warmQueue = [];
      },
    };
  };
};

/** Gives web pages the same record, whether they come from a search or were read. */
function toCitableItem({ kind, id, data }: ResolvedReference): Citable {
  if (kind !== 'url') return { kind, id, data };
  const { cite_id, title, url, highlights, snippet, image } = data;
  return {
    kind: 'web',
    id,
    data: {
      cite_id: cite_id ?? '',
      title: title ?? '',
      url: url ?? id,
      highlights: highlights ?? (typeof snippet === 'string' && snippet ? [snippet] : []),
      image: image ?? null,
    },
  };
}
