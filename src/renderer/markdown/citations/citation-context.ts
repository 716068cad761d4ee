import type { CitableItem } from '@vorn/gateway-api/markers';
import { createContext } from 'react';

/** The sources that a thread's tool results brought, by the id under which the agent cites them. */
export type CitationRegistry = ReadonlyMap<string, CitableItem>;

export const EMPTY_REGISTRY: CitationRegistry = new Map();

export const CitationContext = createContext(EMPTY_REGISTRY);
