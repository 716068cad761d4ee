export function InlineBlobEmbed({ blobId }: { blobId: string }) {
  return blobId;
}
