import { errorMessage, UNREACHABLE } from '@vorn/gateway-api/http-error';
import { isImageMime, mimeFromImageExtension } from '@vorn/gateway-api/mime-types';
import { useStore } from '../app-store';
import { currentRuntime, onRuntimeChange } from '../session/running-session';
import { createSessionTransport } from '../session/session-transport';
import { nextSignOut } from '../sign-in/end-sign-in';
import type { AttachedImage, AttachedReference, ComposerFile } from './composer-file';
import { processImageForUpload } from './prepare-image';

/** Aborts the preparation or the upload of each image. Both continue whatever is in view. */
const uploads = new Map<string, AbortController>();

/** Attaches files in their order. All are there at once; a message can leave when they are ready. */
export function addFiles(slot: string, files: readonly File[]) {
  for (const file of files) {
    const mimeType = mimeFromImageExtension(file.name) ?? file.type;
    void (isImageMime(mimeType) ? addImage(slot, file, mimeType) : addReference(slot, file));
  }
}

async function addImage(slot: string, file: File, mimeType: string) {
  const name = file.name || `image-${Date.now()}.jpg`;
  const image = { id: crypto.randomUUID(), kind: 'image', name, mimeType, bytes: file.size } as const;
  const { addAttachment, addToast, notifyError } = useStore.getState();
  addAttachment(slot, { ...image, previewUrl: '', status: 'uploading' });
  const drop = (tell: () => void) => {
    const place = slotOf(image.id);
    if (!place) return;
    useStore.getState().removeAttachedFile(place, image.id);
    tell();
  };

  const ending = new AbortController();
  uploads.set(image.id, ending);
  const signal = AbortSignal.any([ending.signal, nextSignOut()]);
  let prepared: Blob | null;
  try {
    prepared = await processImageForUpload(file.slice(0, file.size, mimeType), signal);
  } catch (error) {
    return drop(() => notifyError('attachImage', error, `Couldn't add image "${name}"`));
  } finally {
    uploads.delete(image.id);
  }
  if (!prepared) {
    const title = `"${name}" is still over 5MB after resizing — downscale it further before attaching`;
    return drop(() => addToast({ title, type: 'error' }));
  }
  if (!slotOf(image.id)) return;
  const previewUrl = createPreview(prepared);
  await upload({ ...image, mimeType: prepared.type, bytes: prepared.size, previewUrl }, prepared);
}

async function addReference(slot: string, file: File) {
  const { name, size, type } = file;
  const reference: AttachedReference = {
    id: crypto.randomUUID(),
    kind: 'ref',
    name,
    path: '',
    size: size || null,
    mimeType: type || null,
  };
  const { addAttachment, removeAttachedFile } = useStore.getState();
  addAttachment(slot, reference);
  const path = await desktopBridge.getPathForFile(file).catch((error) => void console.error('[attach]', error));
  if (path) return update({ ...reference, path });
  const place = slotOf(reference.id);
  if (!place) return;
  console.warn('[attach] no filesystem path for file — skipping', name, type, size);
  removeAttachedFile(place, reference.id);
}

/** Returns an address for the image, which is valid until the image is released or its user signs out. */
export function createPreview(image: Blob): string {
  const url = URL.createObjectURL(image);
  nextSignOut().addEventListener('abort', () => URL.revokeObjectURL(url));
  return url;
}

type ImageToUpload = Omit<Extract<AttachedImage, { status: 'uploading' }>, 'status'>;

async function upload(image: ImageToUpload, body: Blob) {
  const { id, name: filename, mimeType } = image;
  const ending = new AbortController();
  const { signal } = ending;
  uploads.set(id, ending);
  const stopListening = onRuntimeChange(() => ending.abort());
  update({ ...image, status: 'uploading' });
  try {
    if (!currentRuntime()) ending.abort();
    const ref = await createSessionTransport().uploadBlob({ body, mimeType, filename, signal });
    update({ ...image, status: 'uploaded', ref });
  } catch (error) {
    // If the sign-in has run out, the composer and its images stay, so the image must show the failure. `update`
    // ignores images that were removed.
    const reason = signal.aborted ? 'Not signed in' : errorMessage(error, UNREACHABLE);
    update({ ...image, status: 'failed', error: reason });
  } finally {
    stopListening();
    uploads.delete(id);
  }
}

export async function retryImageUpload(slot: string, fileId: string) {
  const file = useStore
    .getState()
    .attachedFiles(slot)
    .find(({ id }) => id === fileId);
  if (file?.kind !== 'image' || file.status !== 'failed') return;
  const { status: _, error: _reason, ...image } = file;
  update({ ...image, status: 'uploading' });
  try {
    await upload(image, await (await fetch(image.previewUrl)).blob());
  } catch {
    update({ ...image, status: 'failed', error: 'Could not re-read image — remove and re-attach it' });
  }
}

export function removeAttachment(slot: string, fileId: string) {
  const { attachedFiles, removeAttachedFile } = useStore.getState();
  const removed = attachedFiles(slot).filter(({ id }) => id === fileId);
  removeAttachedFile(slot, fileId);
  releaseFiles(removed);
}

/** Ends the uploads and frees the previews of files that are no longer shown, and that no failed send can bring back. */
export function releaseFiles(files: readonly ComposerFile[]) {
  for (const file of files) {
    uploads.get(file.id)?.abort();
    if (file.kind === 'image') URL.revokeObjectURL(file.previewUrl);
  }
}

/** Returns the composer that has the file now. If a thread could not be started, its files have moved to another one. */
function slotOf(fileId: string): string | undefined {
  const slots = Object.entries(useStore.getState().attachedFilesBySlot);
  return slots.find(([, files]) => files.some(({ id }) => id === fileId))?.[0];
}

function update(file: ComposerFile) {
  const slot = slotOf(file.id);
  if (!slot) return;
  useStore.setState(({ attachedFilesBySlot }) => ({
    attachedFilesBySlot: {
      ...attachedFilesBySlot,
      [slot]: attachedFilesBySlot[slot]?.map((other) => (other.id === file.id ? file : other)) ?? [],
    },
  }));
}
