/** How much of a text attachment is read and shown at most. */
export const TEXT_PREVIEW_MAX_BYTES = 400_000;
export const TEXT_PREVIEW_MAX_CHARS = 200_000;

export interface TextPreview {
  content: string;
  isTruncated: boolean;
}

/** Returns the beginning of a text file, or null for a file that holds no text. */
export async function readTextPreview(blob: Blob): Promise<TextPreview | null> {
  const bytes = await blob.slice(0, TEXT_PREVIEW_MAX_BYTES).arrayBuffer();
  const text = new TextDecoder().decode(bytes, { stream: true }); // leaves out a letter that was cut in two
  if (text.includes('\0')) return null;
  return {
    content: text.slice(0, TEXT_PREVIEW_MAX_CHARS),
    isTruncated: blob.size > TEXT_PREVIEW_MAX_BYTES || text.length > TEXT_PREVIEW_MAX_CHARS,
  };
}
