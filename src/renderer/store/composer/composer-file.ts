import type { BlobRef } from '@vorn/gateway-api/blobs';

/** What the user attached to a message that is not sent yet. */
export type ComposerFile = AttachedImage | AttachedPaste | AttachedReference;

export type AttachedImage = {
  id: string;
  kind: 'image';
  name: string;
  mimeType: string;
  bytes: number;
  /** The address of a local copy. Empty while the image is being prepared, or loaded from a queued message. */
  previewUrl: string;
} & ({ status: 'uploading' } | { status: 'uploaded'; ref: BlobRef } | { status: 'failed'; error: string });

/** A long text that was pasted. */
export interface AttachedPaste {
  id: string;
  kind: 'paste';
  name: string;
  text: string;
}

/** A file of this machine, which the agent reads there. */
export interface AttachedReference {
  id: string;
  kind: 'ref';
  name: string;
  /** Empty for the moment until it is known. */
  path: string;
  size: number | null;
  mimeType: string | null;
}

/** Whether the file can be sent with a message. */
export function isReady(file: ComposerFile): boolean {
  if (file.kind === 'image') return file.status === 'uploaded';
  return file.kind === 'paste' || file.path !== '';
}

export type ImageUploadUpdate =
  | { status: 'uploading' }
  | { status: 'uploaded'; ref: BlobRef; previewUrl?: string }
  | { status: 'failed'; error: string };
