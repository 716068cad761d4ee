import type { HttpPort } from './http-port';
import { parseEnvelope } from './wire';
import { z } from './z';

const ResolvedFacetSchema = z
  .object({ data: z.unknown().optional(), fetched_at: z.string() })
  .transform((wire) => ({ data: wire.data, fetchedAt: wire.fetched_at }));

/** What a reference in a text stands for. */
export const ResolvedReferenceSchema = z
  .object({
    token: z.string(),
    kind: z.string(),
    id: z.string(),
    data: z.record(z.string(), z.unknown()),
    facets: z.record(z.string(), ResolvedFacetSchema).nullish(),
  })
  .transform((wire) => ({
    /** The reference as it was asked for. */
    token: wire.token,
    kind: wire.kind,
    id: wire.id,
    data: wire.data,
    /** The facets that were asked for, by name. */
    facets: wire.facets ?? {},
  }));
export type ResolvedReference = z.infer<typeof ResolvedReferenceSchema>;

interface ReferenceRequest {
  tokens: readonly string[];
  /** Asks the services again, instead of using what the gateway remembers. */
  force?: boolean;
  /** Further facets, by name. */
  include?: readonly string[];
}

/** A reference that could not be resolved is missing from the answer. */
async function resolve(http: HttpPort, { tokens, force, include }: ReferenceRequest): Promise<ResolvedReference[]> {
  const json = await http.json('POST', '/api/references/resolve', { tokens, force, include });
  return parseEnvelope(json, 'items', z.array(ResolvedReferenceSchema));
}

export const references = Object.freeze({ resolve });
