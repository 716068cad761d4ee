import type { ChatMessage } from '@vorn/client-core/feed/chat-message';
import type { ReactNode } from 'react';
import { AttachmentCard } from '../../components/attachments/attachment-card';
import { isInlineSvg } from '../../drawing/draw-svg';
import { BlobImage } from './blob-image';
import { CollapsibleText } from './collapsible-text';

interface UserRowProps extends Pick<ChatMessage, 'content' | 'imageDataUrls' | 'imageBlobs' | 'attachments'> {
  /** Stands beside the message, in a column. */
  gutter?: ReactNode;
}

/** A message of the user, with its attachments. */
export function UserRow({ content, imageDataUrls = [], imageBlobs = [], attachments = [], gutter }: UserRowProps) {
  const images =
    imageDataUrls.length > 0
      ? imageDataUrls.map((src, index) => {
          const card = isInlineSvg(src)
            ? ({ kind: 'file', name: 'image.svg' } as const)
            : ({ kind: 'image', src } as const);
          // biome-ignore lint/suspicious/noArrayIndexKey: a sent message doesn't change
          return <AttachmentCard key={index} compact {...card} />;
        })
      : // biome-ignore lint/suspicious/noArrayIndexKey: the same
        imageBlobs.map(({ blob_id }, index) => <BlobImage key={index} blobId={blob_id} />);
  const files = attachments.filter(({ text }) => text == null);
  const text = [...attachments.map((attachment) => attachment.text), content].filter(Boolean).join('\n\n');
  const hasTiles = images.length + files.length > 0;
  const isImageOnly = images.length > 0 && !text;
  if (!text && !hasTiles) return null;
  return (
    <>
      {/* The message sticks to the top while its turn scrolls by beneath. This hides the turn's text around it. */}
      <div className="-inset-x-inset from-surface-page absolute top-0 -bottom-2 bg-linear-to-b from-[calc(100%-8px)] to-transparent @min-[978px]/conversation:-inset-x-21" />
      <div className="-mx-inset bg-surface-raised border-line-faint rounded-card shadow-raised scroll-frame relative overflow-hidden border [overflow-anchor:none]">
        {hasTiles && (
          <div
            className={`scroll-mask-x px-inset flex gap-1.5 overflow-x-auto pt-2 ${text || isImageOnly ? 'pb-1' : 'pb-2'}`}
          >
            {images}
            {files.map(({ name, path }, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the same
              <AttachmentCard key={index} kind="file" compact name={name} path={path ?? undefined} />
            ))}
          </div>
        )}
        {text && <CollapsibleText text={text} />}
        {isImageOnly && <p className="px-inset text-normal text-faint pt-0.5 pb-2">Using image data for prompt</p>}
      </div>
      {gutter}
    </>
  );
}
