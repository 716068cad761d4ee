/**
 * A path with outside text in it, written as apiPath`/api/tasks/${id}`. Each inserted value is encoded, so that it stays
 * one segment of the path and cannot lead to another endpoint.
 */
export function apiPath(parts: TemplateStringsArray, ...segments: string[]): string {
  return String.raw({ raw: parts }, ...segments.map(encodeSegment));
}

export function encodeSegment(segment: string): string {
  // Encoding leaves dots as they are, and ".." would lead to another path when the request is sent.
  if (segment === '..' || segment === '.') throw new Error(`"${segment}" cannot be a part of an address`);
  return encodeURIComponent(segment);
}

type QueryValue = string | number | boolean | null | undefined;

/**
 * "?" and the parameters, or an empty text. A parameter without a value is left out; one with a list is repeated for
 * each entry.
 */
export function query(parameters: Record<string, QueryValue | readonly QueryValue[]>): string {
  const form = new URLSearchParams();
  for (const [name, value] of Object.entries(parameters)) {
    for (const entry of [value].flat()) {
      if (entry !== null && entry !== undefined && entry !== '') form.append(name, String(entry));
    }
  }
  return form.size > 0 ? `?${form}` : '';
}
