/** The text without its trailing run of these characters. */
export function trimTrailing(text: string, chars: string) {
  let end = text.length;
  while (end > 0 && chars.includes(text.charAt(end - 1))) end--;
  return text.slice(0, end);
}

export function trimEnds(text: string, chars: string) {
  const trimmed = trimTrailing(text, chars);
  let start = 0;
  while (start < trimmed.length && chars.includes(trimmed.charAt(start))) start++;
  return trimmed.slice(start);
}
