let travelledTo: number | null = null;

export const now = () => travelledTo ?? Date.now();

/** The present time, in the one form that records and events have it. */
export const timestamp = () => new Date(now()).toISOString();

/** Whatever `work` writes, it writes at that time. It must not wait for anything. */
export function at<Result>(time: number, work: () => Result): Result {
  travelledTo = time;
  try {
    return work();
  } finally {
    travelledTo = null;
  }
}
