import { SEPARATORS } from '@vorn/gateway-api/paths';
import type { OpenTarget } from '@vorn/gateway-api/tool-result-metadata';
import { deviceKindFor } from '@vorn/toolbox-protocol/device-display';
import { useMemo } from 'react';
import { type FileTarget, resolveFileOpenTarget, resolveFileTargetForDevice } from '../../files/file-targets';
import type { FileLinkOpeners } from '../../markdown/links/file-link';
import { useStore } from '../app-store';
import { useVornStore } from '../session/session-scope';
import { storeView } from '../store-view';
import { openTabForTarget, type SidePanelTabEntry } from './side-panel-content';

/** Opens what the thread's text mentions, in the side panel beside it. */
export function useThreadLinks(threadId: string): FileLinkOpeners {
  const devices = useVornStore((state) => state.devices);
  return useMemo(() => {
    const reveal = ({ content, label }: SidePanelTabEntry) =>
      void useStore.getState().revealSidePanelTab(threadId, content, label);
    const open = (target: OpenTarget) => reveal(openTabForTarget(target));
    const openPath = (surface: 'file' | 'directory', target: FileTarget) => open({ surface, ...target });
    return {
      openFile: (path) =>
        openPath(
          SEPARATORS.includes(path.slice(-1)) ? 'directory' : 'file',
          resolveFileOpenTarget(storeView(), threadId, path),
        ),
      openFileOnDevice: (deviceId, path, kind) =>
        openPath(kind, resolveFileTargetForDevice(storeView(), threadId, deviceId, path)),
      openMemoryNote: (path) => open({ surface: 'memoryNote', path }),
      openReference: (refKind, refKey, label) => reveal({ content: { kind: 'reference', refKind, refKey }, label }),
      openBlob: (blobId, name, mimeType) =>
        open({ surface: 'blob', blobId, name: name ?? `${blobId.slice(0, 8)}…`, mimeType: mimeType ?? '' }),
      resolveDeviceSlug(slug) {
        const device = devices.find((one) => one.slug === slug);
        return device ? { kind: deviceKindFor(device), deviceId: device.deviceId } : null;
      },
    };
  }, [threadId, devices]);
}
