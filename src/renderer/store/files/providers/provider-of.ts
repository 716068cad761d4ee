/*
 * Chooses a provider by the reference's scheme and, for files, by whether the device is this
 * machine. The providers are shared by all callers.
 */
import { createSessionTransport } from '../../session/session-transport';
import type { ResourceRef } from '../resource-ref';
import { createBlobProvider } from './blob-provider';
import { deviceProvider, localDeviceProvider } from './device-provider';
import { memoryProvider } from './memory-provider';
import type { ResourceProvider } from './provider';

/**
 * The transport is created at each download, not when this module loads.
 */
const blobProvider = createBlobProvider((blobId, signal) => createSessionTransport().downloadBlob(blobId, signal));

/** Returns the provider for the reference's scheme. */
export function providerOf(ref: ResourceRef): ResourceProvider {
  // Without a default, a new scheme fails to compile under strict null checks until it has a case.
  switch (ref.scheme) {
    case 'file':
      return ref.device === null ? localDeviceProvider : deviceProvider;
    case 'blob':
      return blobProvider;
    case 'memory':
      return memoryProvider;
  }
}
