/** Returns a date like "Thursday, May 21, 2026", with the names in the system's language. */
export function longDate(date = new Date()) {
  const weekday = date.toLocaleDateString(undefined, { weekday: 'long' });
  const month = date.toLocaleDateString(undefined, { month: 'long' });
  return `${weekday}, ${month} ${date.getDate()}, ${date.getFullYear()}`;
}

/** Splits a date at its first comma. */
export function splitDate(text = longDate()): [first: string, rest: string] {
  const [first = '', ...rest] = text.split(',');
  return [first, rest.join(',').trim()];
}
