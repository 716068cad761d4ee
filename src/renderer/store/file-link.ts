import type { DeviceKind } from '@vorn/toolbox-protocol/device-display';
import { createContext, useContext } from 'react';

/** Opens what a transcript row mentions, in the side panel of the row's thread. */
export interface FileLinkOpeners {
  /** Opens a file on the device on which the thread works. */
  openFile(path: string): void;
  openFileOnDevice(deviceId: string | null, path: string, kind: 'file' | 'directory'): void;
  openMemoryNote(path: string): void;
  openReference(kind: string, key: string, label: string): void;
  openBlob(blobId: string, name: string | null, mimeType: string | null): void;
  /** Null when the user has no such device. */
  resolveDeviceSlug(slug: string): { kind: DeviceKind; deviceId: string | null } | null;
}

/** Null outside a transcript row: nothing can be opened there. */
export const FileLinkContext = createContext<FileLinkOpeners | null>(null);

export const useFileLink = () => useContext(FileLinkContext);
