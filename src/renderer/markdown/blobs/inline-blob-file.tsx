import type { BlobMeta } from '@vorn/gateway-api/blobs';
import { attachmentIcon } from '../../components/ui/attachment-display';
import { formatBytes } from '../../components/ui/format-size';
import { useFileLink } from '../../store/file-link';
import { CHIP_LOOK } from './chip-look';

/** A stored file that is no image. It opens in the side panel, where there is one. */
export function InlineBlobFile({ file }: { file: BlobMeta }) {
  const openers = useFileLink();
  const Icon = attachmentIcon(file.mimeType);
  const content = (
    <>
      <Icon size={14} className="text-dim shrink-0" />
      <span className="truncate">{file.name}</span>
      <span className="text-faint shrink-0 tabular-nums">{formatBytes(file.byteSize)}</span>
    </>
  );
  if (!openers) return <span className={CHIP_LOOK}>{content}</span>;
  return (
    <button
      type="button"
      onClick={() => openers.openBlob(file.blobId, file.name, file.mimeType)}
      className={`${CHIP_LOOK} hover:bg-surface-hover hover:text-highlight`}
    >
      {content}
    </button>
  );
}
