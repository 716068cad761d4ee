import type { ListOutcome, ReadOutcome, SearchOutcome, StatOutcome } from '../outcomes';
import type { ResourceRef } from '../resource-ref';

/**
 * Reads one kind of resource. These functions never reject: errors are outcomes, too. A signal only saves work whose
 * result nobody needs any more.
 */
export interface ResourceProvider<Ref extends ResourceRef = ResourceRef> {
  read(ref: Ref, options?: ReadOptions): Promise<ReadOutcome>;
  list(ref: Ref, options?: { cursor?: string; signal?: AbortSignal }): Promise<ListOutcome>;
  stat?(ref: Ref): Promise<StatOutcome>;
  /** Finds names that contain the query, in all folders below. */
  search?(ref: Ref, query: string, options: SearchOptions): Promise<SearchOutcome>;
  /** Calls the listener when the resource changes. Returns a function that stops this. */
  watch?(ref: Ref, onChange: () => void): () => void;
}

export interface ReadOptions {
  /** The token of the known document. If it is still current, the outcome is "unchanged". */
  ifNoneMatch?: string;
  /** The byte at which to continue a text. */
  byteOffset?: number;
  signal?: AbortSignal;
}

export interface SearchOptions {
  limit: number;
  signal?: AbortSignal;
}
