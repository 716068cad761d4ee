import type { ResourceRef } from '../resource-ref';
import { blobProvider } from './blob-provider';
import { deviceProvider, localDeviceProvider } from './device-provider';
import { memoryProvider } from './memory-provider';
import type { ResourceProvider } from './provider';

/** Each provider gets references of its own scheme alone. */
export function providerOf(ref: ResourceRef): ResourceProvider {
  switch (ref.scheme) {
    case 'file':
      return ref.device === null ? localDeviceProvider : deviceProvider;
    case 'blob':
      return blobProvider;
    case 'memory':
      return memoryProvider;
  }
}
