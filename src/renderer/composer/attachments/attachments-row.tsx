import { AttachmentCard, type AttachmentCardProps } from '../../components/attachments/attachment-card';
import { formatBytes } from '../../components/ui/format-size';
import { useWithWindow } from '../../components/ui/use-window';
import { useStore } from '../../store/app-store';
import { removeAttachment, retryImageUpload } from '../../store/composer/attached-files';
import type { AttachedImage, ComposerFile } from '../../store/composer/composer-file';

/** A lower window has no room for full cards beside the text and what waits above it. */
const LOW_WINDOW_PX = 620;

/** The attachments of the message that is being written. */
export function AttachmentsRow({ slot }: { slot: string }) {
  const files = useStore((state) => state.attachedFilesBySlot[slot]);
  const isCompact = useWithWindow(() => innerHeight < LOW_WINDOW_PX);
  if (!files) return null;
  const pastes = files.filter(({ kind }) => kind === 'paste');
  return (
    <ul
      aria-label="Attachments"
      className={`px-inset scroll-mask-y flex max-h-[25vh] shrink-999 flex-wrap gap-2 overflow-y-auto ${isCompact ? 'min-h-12 pt-2 [--scroll-mask-feather:4px]' : 'min-h-9 pt-4 pb-1 [--scroll-mask-feather:16px]'}`}
    >
      {files.map((file) => (
        <li key={file.id} ref={scrollToEnd} className="flex">
          <AttachmentCard
            {...cardOf(slot, file, pastes.indexOf(file) + 1)}
            compact={isCompact}
            onRemove={() => removeAttachment(slot, file.id)}
          />
        </li>
      ))}
    </ul>
  );
}

/** The latest attachment comes last, and may be out of view. */
const scrollToEnd = (card: HTMLElement | null) => card?.parentElement?.scrollTo(0, card.parentElement.scrollHeight);

function cardOf(slot: string, file: ComposerFile, index: number): AttachmentCardProps {
  switch (file.kind) {
    case 'image':
      return { kind: 'image', src: file.previewUrl, alt: file.name, ...uploadOf(slot, file) };
    case 'paste':
      return { kind: 'paste', index, text: file.text };
    case 'ref': {
      const { name, path, size, mimeType } = file;
      return { kind: 'file', name, path, subtitle: size ? formatBytes(size) : (mimeType ?? 'file') };
    }
  }
}

function uploadOf(slot: string, image: AttachedImage) {
  if (image.status === 'uploaded') return {};
  if (image.status === 'uploading') return { uploadStatus: { status: image.status } };
  return {
    uploadStatus: { status: image.status, error: image.error },
    onRetry: () => void retryImageUpload(slot, image.id),
  };
}
