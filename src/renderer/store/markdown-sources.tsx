import type { VornStore } from '@vorn/client-core/store/vorn-store';
import { blobs } from '@vorn/gateway-api/blobs';
import { type ReactNode, useEffect, useMemo } from 'react';
import { useStore } from 'zustand';
import { createBlobContents, useHeldBlob } from '../markdown/blobs/blob-contents';
import { type MarkdownSources, MarkdownSourcesContext } from '../markdown/sources';
import type { SessionRuntime } from './session/session-runtime';
import { useSessionRuntime } from './session/session-scope';
import { createSessionTransport } from './session/session-transport';

/** Provides what the session, the gateway and the main process know to the texts within it. */
export function SessionMarkdownSources({ children }: { children: ReactNode }) {
  const runtime = useSessionRuntime();
  const sources = useMemo(() => sourcesOf(runtime), [runtime]);
  return <MarkdownSourcesContext value={sources}>{children}</MarkdownSourcesContext>;
}

function sourcesOf(runtime: SessionRuntime): MarkdownSources {
  const contents = createBlobContents(createSessionTransport(runtime).downloadBlob);
  return {
    useReferences: (tokens) => useSessionReferences(runtime.store, tokens),
    warmReference: runtime.store.getState().warmReference,
    fetchBlobMeta: (blobId) => blobs.meta(runtime.http, blobId),
    useBlobContent: (blobId) => useHeldBlob(contents, blobId),
    getFavicon: desktopBridge.getFavicon,
    getLinkImage: desktopBridge.getLinkImage,
  };
}

function useSessionReferences(store: VornStore, tokens: readonly string[]) {
  const wanted = tokens.join(' '); // they hold no spaces
  useEffect(() => {
    if (wanted) void store.getState().resolveReferences(wanted.split(' '));
  }, [store, wanted]);
  return useStore(store, (state) => state.references);
}
