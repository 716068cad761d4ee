/*
 * Splits a composer's files into the three forms that a draft needs: entries for the gateway,
 * blocks for the transcript and blob references for previews. Each form is built from the same
 * list and keeps its order. The functions hold no state.
 */
import type { MessageDraft } from '@vorn/client-core/sending/send-slice';
import type { AttachmentBlock } from '@vorn/gateway-api/message-blocks';
import type { ServerFile } from '@vorn/gateway-api/threads';
import type { ComposerFile } from './composer-file';

/** What a message carries besides its text. Its images must have been uploaded. */
export function composerPayload(
  files: readonly ComposerFile[],
): Pick<MessageDraft, 'files' | 'attachments' | 'imageBlobs'> {
  return {
    files: files.map(buildServerFile),
    attachments: buildAttachmentBlocks(files),
    imageBlobs: buildPreviewImageBlobs(files),
  };
}

export function buildServerFile(file: ComposerFile): ServerFile {
  const { name } = file;
  switch (file.kind) {
    case 'image':
      // An image has its `ref` only once it is uploaded, so sending earlier fails here instead of
      // leaving the image out silently.
      if (file.status !== 'uploaded')
        throw new Error(
          `buildServerFile called on image ${file.id} with status=${file.status}; send must be gated on uploaded`,
        );
      return { kind: 'blob', name, blob_id: file.ref.blob_id };
    case 'paste':
      return { kind: 'paste', name, text: file.text };
    case 'ref':
      return {
        kind: 'ref',
        name,
        path: file.path,
        size: file.size ?? undefined,
        mime_type: file.mimeType ?? undefined,
      };
  }
}

/** Returns the attachments as the transcript shows them until the gateway has the message. Images are shown separately. */
export function buildAttachmentBlocks(files: readonly ComposerFile[]): AttachmentBlock[] {
  // Numbers count pastes alone: for paste, image, ref, paste they are paste-1 and paste-2. indexOf
  // finds a paste by identity, so this list must hold the same objects as `files`.
  const pastes = files.filter(({ kind }) => kind === 'paste');
  return files.flatMap((file): AttachmentBlock[] => {
    if (file.kind === 'image') return [];
    if (file.kind === 'ref') return [{ name: file.name, path: file.path }];
    return [{ name: `paste-${pastes.indexOf(file) + 1}`, text: file.text }];
  });
}

export function buildPreviewImageBlobs(files: readonly ComposerFile[]): MessageDraft['imageBlobs'] {
  // Skips unfinished images without an error; within composerPayload, buildServerFile has already
  // thrown for them.
  return files.flatMap((file) => (file.kind === 'image' && file.status === 'uploaded' ? [file.ref] : []));
}
