/** For one image, its body included. */
const TIMEOUT_MS = 5000;

export interface ImageRequest {
  maxBytes: number;
  headers?: Record<string, string>;
}

/** Returns a data URL, or null when there is no image to be had, for whatever reason. */
export async function fetchImage(
  url: string,
  { maxBytes, headers }: ImageRequest,
  timeoutMs = TIMEOUT_MS,
): Promise<string | null> {
  try {
    const response = await fetch(url, { headers, signal: AbortSignal.timeout(timeoutMs) });
    const type = response.headers.get('content-type');
    if (!response.ok || !type?.startsWith('image/')) return null;
    const pieces: Uint8Array[] = [];
    let length = 0;
    for await (const piece of response.body ?? []) {
      length += piece.length;
      if (length > maxBytes) return null; // the rest of it is not read
      pieces.push(piece);
    }
    return length > 0 ? `data:${type};base64,${Buffer.concat(pieces).toString('base64')}` : null;
  } catch {
    return null;
  }
}
