const MAX_KEPT = 200;

/** Small pictures as data URLs, by the path or address of the original, the newest last. */
const thumbnails = new Map<string, string>();

export const keptThumbnail = (source: string) => thumbnails.get(source);

export function keepThumbnail(source: string, url: string) {
  thumbnails.set(source, url);
  const [oldest] = thumbnails.keys();
  if (thumbnails.size > MAX_KEPT && oldest !== undefined) thumbnails.delete(oldest);
}
