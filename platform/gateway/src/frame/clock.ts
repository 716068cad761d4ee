let travelledTo: number | null = null;

export const now = () => travelledTo ?? Date.now();

/** The present time, or the next moment after `earlier`: clients keep the later of two states, so none may share one. */
export const nowAfter = (earlier: string | null | undefined) => Math.max(now(), earlier ? Date.parse(earlier) + 1 : 0);

/** A time in the one form that records and events have it. */
export const timestamp = (time = now()) => new Date(time).toISOString();

/** Orders by a time that all of them have. */
export const latestFirst =
  <Name extends string>(name: Name) =>
  (a: Readonly<Record<Name, string>>, b: Readonly<Record<Name, string>>) =>
    a[name] < b[name] ? 1 : a[name] > b[name] ? -1 : 0;

/** Whatever `work` writes, it writes at that time. It must not wait for anything. */
export function at<Result>(time: number, work: () => Result): Result {
  const before = travelledTo;
  travelledTo = time;
  try {
    return work();
  } finally {
    travelledTo = before;
  }
}
