import type { VornStore } from '@vorn/client-core/store/vorn-store';
import { createBlobTransport } from '@vorn/gateway-api/blob-transport';
import { blobs } from '@vorn/gateway-api/blobs';
import { createHttpPort } from '@vorn/gateway-api/http-port';
import { xhrUpload } from '@vorn/gateway-api/xhr-upload';
import { type ReactNode, useEffect, useMemo } from 'react';
import { useStore } from 'zustand';
import { createBlobContents, useHeldBlob } from '../markdown/blobs/blob-contents';
import { type MarkdownSources, MarkdownSourcesContext } from '../markdown/sources';
import { createSessionRest } from './gateway/rest';
import { currentRuntime } from './session/running-session';
import type { SessionRuntime } from './session/session-runtime';
import { useSessionRuntime } from './session/session-scope';

/** Gives the texts within it what the session, the gateway and the main process know. */
export function SessionMarkdownSources({ children }: { children: ReactNode }) {
  const runtime = useSessionRuntime();
  const sources = useMemo(() => sourcesOf(runtime), [runtime]);
  return <MarkdownSourcesContext value={sources}>{children}</MarkdownSourcesContext>;
}

function sourcesOf(runtime: SessionRuntime): MarkdownSources {
  const { config, client } = createSessionRest(() => currentRuntime() !== runtime);
  const http = createHttpPort(config, client);
  const { downloadBlob } = createBlobTransport(config, { upload: xhrUpload });
  const contents = createBlobContents(downloadBlob);
  return {
    useReferences: (tokens) => useSessionReferences(runtime.store, tokens),
    warmReference: runtime.store.getState().warmReference,
    fetchBlobMeta: (blobId) => blobs.meta(http, blobId),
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
