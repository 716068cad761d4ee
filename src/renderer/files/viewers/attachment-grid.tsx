import type { WorkspaceBlob } from '@vorn/gateway-api/workspaces';
import { PictureThumbnail } from '../../components/attachments/picture-thumbnail';
import { attachmentIcon } from '../../components/ui/attachment-display';
import { formatBytes } from '../../components/ui/format-size';
import { Tooltip } from '../../components/ui/hover-details/tooltip';
import { useNearViewport } from '../../components/ui/near-viewport';
import { blobRef } from '../../store/files/resource-ref';
import { useResource } from '../../store/files/use-resource';
import { readableName } from '../readable-name';

interface AttachmentGridProps {
  blobs: readonly WorkspaceBlob[];
  onOpen(blob: WorkspaceBlob): void;
}

export const AttachmentGrid = ({ blobs, onOpen }: AttachmentGridProps) => (
  <div className="grid grid-cols-[repeat(auto-fill,minmax(72px,1fr))] gap-x-2 gap-y-3">
    {blobs.map((blob) => (
      <AttachmentTile key={blob.blobId} blob={blob} onOpen={() => onOpen(blob)} />
    ))}
  </div>
);

function AttachmentTile({ blob, onOpen }: { blob: WorkspaceBlob; onOpen(): void }) {
  const [watched, isNear] = useNearViewport(160);
  const name = readableName(blob.name);
  return (
    <Tooltip message={`${name} — ${formatBytes(blob.byteSize)}`} placement="below" delay={600}>
      <button ref={watched} type="button" onClick={onOpen} className="group flex w-full min-w-0 flex-col gap-1">
        <span className="border-line-faint bg-surface-active rounded-large text-dim flex aspect-square w-full items-center justify-center overflow-hidden border">
          {isNear && blob.mimeType.startsWith('image/') ? <Thumbnail blob={blob} /> : <TypeIcon blob={blob} />}
        </span>
        <span className="text-small text-muted group-hover:text-highlight w-full truncate pl-0.5 text-left">
          {name}
        </span>
      </button>
    </Tooltip>
  );
}

function Thumbnail({ blob }: { blob: WorkspaceBlob }) {
  const { doc } = useResource(blobRef(blob.blobId));
  return doc?.kind === 'bytes' ? (
    <PictureThumbnail key={doc.objectUrl} src={doc.objectUrl} />
  ) : (
    <TypeIcon blob={blob} />
  );
}

function TypeIcon({ blob }: { blob: WorkspaceBlob }) {
  const Icon = attachmentIcon(blob.mimeType);
  return <Icon size={20} strokeWidth={1.5} />;
}
