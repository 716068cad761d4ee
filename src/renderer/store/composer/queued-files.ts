import type { QueuedMessageInfo } from '@vorn/gateway-api/queued-message';
import { pictureOf } from '../../drawing/draw-svg';
import { useStore } from '../app-store';
import { createSessionTransport } from '../session/session-transport';
import { createPreview } from './attached-files';
import type { ComposerFile } from './composer-file';

/** What a queued message carries, as attachments of the composer. Images within the message itself are not among them. */
export function filesFromQueued({ attachments, images }: QueuedMessageInfo): ComposerFile[] {
  const files = attachments.flatMap(({ name, text, path }): ComposerFile[] => {
    const id = crypto.randomUUID();
    if (text) return [{ id, kind: 'paste', name, text }];
    return path ? [{ id, kind: 'ref', name, path, size: null, mimeType: null }] : [];
  });
  const pictures = images.flatMap((image): ComposerFile[] => {
    if (image.kind !== 'blob') return [];
    const { blob_id, name, mime_type, byte_size } = image;
    const ref = { blob_id, name, mime_type, byte_size };
    const id = crypto.randomUUID();
    return [
      { id, kind: 'image', name, mimeType: mime_type, bytes: byte_size, previewUrl: '', status: 'uploaded', ref },
    ];
  });
  return [...files, ...pictures];
}

/** Fetches the pictures of those images in the composer that have none yet. */
export function fetchPreviews(slot: string) {
  for (const file of useStore.getState().attachedFiles(slot)) {
    if (file.kind === 'image' && file.status === 'uploaded' && !file.previewUrl) void fetchPreview(slot, file);
  }
}

async function fetchPreview(slot: string, { id, ref }: Extract<ComposerFile, { status: 'uploaded' }>) {
  try {
    const { bytes, mimeType } = await createSessionTransport().downloadBlob(ref.blob_id);
    const file = new Blob([bytes], { type: mimeType });
    const picture = (await pictureOf(file)) ?? file;
    const { attachedFiles, setImageUploadStatus } = useStore.getState();
    const isThere = attachedFiles(slot).some((file) => file.id === id && file.kind === 'image' && !file.previewUrl);
    if (!isThere) return;
    const previewUrl = createPreview(picture);
    setImageUploadStatus(slot, id, { status: 'uploaded', ref, previewUrl });
  } catch (error) {
    console.warn('[composer] failed to fetch queued image preview', error);
  }
}
