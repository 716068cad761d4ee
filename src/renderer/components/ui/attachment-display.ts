import { type BlobIconKind, blobIconKind } from '@vorn/gateway-api/mime-types';
import { File, FileArchive, FileText, Image, type LucideIcon } from 'lucide-react';

const ATTACHMENT_ICONS: Record<BlobIconKind, LucideIcon> = {
  image: Image,
  text: FileText,
  archive: FileArchive,
  file: File,
};

export const attachmentIcon = (mime: string) => ATTACHMENT_ICONS[blobIconKind(mime)];

/** What follows the last dot, or else the whole name. */
const extensionOf = (name: string) => name.slice(name.lastIndexOf('.') + 1);

export const isPdf = (name: string) => extensionOf(name).toLowerCase() === 'pdf';

/** Returns the label that is shown for a file without a preview. */
export const fileExtBadge = (name: string) => [...extensionOf(name).toUpperCase()].slice(0, 4).join('') || 'FILE';
