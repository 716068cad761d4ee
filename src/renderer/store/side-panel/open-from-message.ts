/*
 * Turns paths, notes, references and blobs mentioned in a thread's text into side panel tabs. The
 * openers build either a target, which `openTabForTarget` makes into a tab entry, or the entry
 * itself, and `reveal` then adds or reuses the tab and opens the panel. Paths are resolved for
 * `threadId`, while the tabs and the blob lookup belong to `panelThreadId`.
 */
import { workspaceKeyForThread } from '@vorn/client-core/threads/thread-selectors';
import { selectWorkspaceBlobs } from '@vorn/client-core/workspaces/workspace-contents-slice';
import { SEPARATORS } from '@vorn/gateway-api/paths';
import type { OpenTarget } from '@vorn/gateway-api/tool-result-metadata';
import { deviceKindFor } from '@vorn/toolbox-protocol/device-display';
import { useMemo } from 'react';
import { useStore } from '../app-store';
import type { FileLinkOpeners } from '../file-link';
import { type FileTarget, resolveFileOpenTarget, resolveFileTargetForDevice } from '../files/file-targets';
import { useSessionStore, useVornStore } from '../session/session-scope';
import { useStableSelector } from '../stable-selector';
import { storeView } from '../store-view';
import { openTabForTarget, type SidePanelTabEntry } from './side-panel-content';

/** Returns functions that open what the thread's text mentions, in its own side panel or that of another thread. */
export function useThreadLinks(threadId: string, panelThreadId = threadId): FileLinkOpeners {
  const session = useSessionStore();
  // Selects only what is needed, so that other changes of a device don't draw all texts anew.
  const devices = useVornStore(
    useStableSelector(({ devices }) =>
      devices.map((device) => ({ slug: device.slug, kind: deviceKindFor(device), deviceId: device.deviceId })),
    ),
  );
  return useMemo(() => {
    const reveal = ({ content, label }: SidePanelTabEntry) =>
      void useStore.getState().revealSidePanelTab(panelThreadId, content, label);
    const open = (target: OpenTarget) => reveal(openTabForTarget(target));
    const openPath = (surface: 'file' | 'directory', target: FileTarget) => open({ surface, ...target });
    return {
      // A path that ends in a separator opens as a folder: `src/` is a directory, `src/a.ts` a
      // file.
      openFile: (path) =>
        openPath(
          SEPARATORS.includes(path.slice(-1)) ? 'directory' : 'file',
          resolveFileOpenTarget(storeView(), threadId, path),
        ),
      openFileOnDevice: (deviceId, path, kind) =>
        openPath(kind, resolveFileTargetForDevice(storeView(), threadId, deviceId, path.trim())),
      openMemoryNote: (path) => open({ surface: 'memoryNote', path }),
      openReference: (refKind, refKey, label) => reveal({ content: { kind: 'reference', refKind, refKey }, label }),
      async openBlob(blobId, name, mimeType) {
        if (name && mimeType) return open({ surface: 'blob', blobId, name, mimeType });
        // Reads the session's state anew at each call, so that the second call sees what the fetch
        // has added.
        const find = () => {
          const state = session.getState();
          return selectWorkspaceBlobs(state, workspaceKeyForThread(state, panelThreadId)).find(
            (blob) => blob.blobId === blobId,
          );
        };
        // Fetches only if the blob is not in the store yet. If the fetch rejects, so does
        // `openBlob`, and no tab opens.
        if (!find()) {
          await session.getState().fetchWorkspaceBlobs(workspaceKeyForThread(session.getState(), panelThreadId));
        }
        // A blob that was found decides name and type, even if the caller gave one of them.
        // Otherwise the tab is named by the first eight characters of the id: `0123456789` becomes
        // `01234567…`.
        const known = find() ?? { name: name || `${blobId.slice(0, 8)}…`, mimeType: mimeType ?? '' };
        open({ surface: 'blob', blobId, name: known.name, mimeType: known.mimeType });
      },
      resolveDeviceSlug(slug) {
        const device = devices.find((one) => one.slug === slug);
        return device ? { kind: device.kind, deviceId: device.deviceId } : null;
      },
    };
  }, [session, threadId, panelThreadId, devices]);
}
