import { type Clock, sleep } from '@vorn/gateway-api/clock';
import { mayHaveArrived } from '../sending/delivery';
import { wordsApart } from '../text/diff-texts';
import { joinTexts } from '../text/join-texts';
import { isSameData } from './same-data';
import type { StorePorts } from './store-context';

/**
 * When it is looked up whether a save has lasted. Two devices that save at the same moment are done by then, and nobody
 * has had the time to read the new text at another device and to change it there.
 */
const SETTLING_MS = 2000;

/** How long a save may still take effect if its answer was late or lost. */
const LONGEST_ON_ITS_WAY_MS = 30_000;

/** What is missing after that time, as after a sleep, was probably taken out on purpose. */
const LONGEST_DOUBT_MS = 60_000;

/** On a network that is always slow, no answer is fresh. */
const MOST_READINGS = 5;

/** What several windows and devices change at the same time. Texts are merged, all else is replaced. */
type Parts = Readonly<Record<string, string | number | readonly string[]>>;

interface SharedSave<Stored extends Parts> {
  /** Asks the service for what is stored now. */
  read(): Promise<Stored>;
  /** Returns what is to change. `joinTexts` merges a text with the stored one. */
  edit(stored: Stored): Partial<Stored>;
  /** `changed` has only the parts that differ from what is stored, `whole` has all. */
  write(changed: Partial<Stored>, whole: Stored): Promise<unknown>;
}

/** What may be written over the latest version, by a device that doesn't know it or by a save that comes late. */
interface Outdated {
  version: Parts;
  /** The version itself, or what it was made from if the latest version lacks its changes. */
  base: Parts;
  /** Whether it is a save of this window. */
  isOwn: boolean;
  /** Since when that may happen. */
  since: number;
}

interface Known {
  latest: Parts;
  outdated: readonly Outdated[];
}

interface Options {
  clock: Clock;
  inOneWindow: NonNullable<StorePorts['inOneWindow']>;
  onHttpError: StorePorts['onHttpError'];
}

/**
 * Returns the function that saves a change to a record of that name, and resolves to what is stored then. It begins with
 * what the service has by now, and the windows of one machine wait for each other. Other devices can't: one that has read
 * the record before this save may write over it a moment later. So it is read once more then, and what has gone is
 * written again.
 *
 * A save that is long on its way may write over what others have seen to last. Only its own window can know: it goes on
 * reading the record, and so has what stood there just before.
 */
export function createSharedSaves({ clock, inOneWindow, onHttpError }: Options) {
  const records = new Map<string, Known>();
  const checks = new Map<string, () => void>();

  const isPast = ({ since }: Outdated) => since + LONGEST_DOUBT_MS <= clock.now();

  /** An answer that was long on its way may lack what others have saved since. */
  async function readFresh<Stored>(read: () => Promise<Stored>): Promise<Stored> {
    for (let tries = 1; ; tries++) {
      const begun = clock.monotonicNow();
      const stored = await read();
      if (clock.monotonicNow() - begun <= SETTLING_MS || tries === MOST_READINGS) return stored;
    }
  }

  /** Returns what belongs there, now that `stored` was found. */
  function learn<Stored extends Parts>(name: string, stored: Stored, isSaving = false): Stored {
    const { latest = stored, outdated = [] } = records.get(name) ?? {};
    const known = withFound({ latest, outdated: outdated.filter((one) => !isPast(one)) }, stored, isSaving);
    records.set(name, known);
    return known.latest as Stored;
  }

  /** Forgets what can't be written over the record any more. Returns whether anything is left. */
  function forget(name: string, isOver: (one: Outdated) => boolean): boolean {
    const { latest = {}, outdated = [] } = records.get(name) ?? {};
    const left = outdated.filter((one) => !isOver(one));
    if (left.length > 0) records.set(name, { latest, outdated: left });
    else records.delete(name);
    return left.length > 0;
  }

  return async function saveShared<Stored extends Parts>(name: string, { read, edit, write }: SharedSave<Stored>) {
    /** Looks what others save until the request is answered. */
    async function lookDuring(request: Promise<unknown>) {
      const answered = new AbortController();
      const look = async () => {
        for (;;) {
          await sleep(SETTLING_MS, answered.signal, clock);
          const stored = await read().catch(() => null);
          if (stored && !answered.signal.aborted) learn(name, stored, true);
        }
      };
      look().catch(() => {});
      await request.finally(() => answered.abort());
    }

    const run = (change?: typeof edit): Promise<Stored> =>
      inOneWindow(name, async () => {
        const stored = await readFresh(read);
        const kept = learn(name, stored);
        const whole = { ...kept, ...change?.(kept) };
        const changed = Object.entries(whole).filter(([part, value]) => !isSameData(value, stored[part]));
        if (changed.length === 0) return whole;
        const { outdated } = records.get(name) as Known;
        const begun = clock.now();
        const sent = { version: whole, base: whole, isOwn: true, since: begun };
        const before = { version: stored, base: stored, isOwn: false, since: begun };
        // Who edits again also sends what has failed before.
        const earlier = change ? outdated.map((one) => ({ ...one, base: one.version })) : outdated;
        records.set(name, { latest: whole, outdated: [...earlier, before, sent] });
        try {
          await lookDuring(write(Object.fromEntries(changed) as Partial<Stored>, whole));
        } catch (error) {
          const late = mayHaveArrived(error) ? [{ ...sent, base: stored }] : [];
          if (change) records.set(name, { latest: kept, outdated: [...outdated, ...late] });
          throw error;
        }
        if (clock.now() - begun <= SETTLING_MS) forget(name, (one) => one === sent);
        return whole;
      });

    const checkLater = () => {
      checks.get(name)?.();
      checks.set(
        name,
        clock.after(SETTLING_MS, () => void check()),
      );
    };
    const check = async () => {
      checks.delete(name);
      let isRead = false;
      try {
        await run();
        isRead = true;
      } catch (error) {
        if (!mayHaveArrived(error)) {
          records.delete(name);
          onHttpError(`checkSaved ${name}`, error);
        }
      }
      // One look at what others write is enough, or two devices might go on for ever.
      const isOver = (one: Outdated) =>
        isPast(one) || (isRead && (!one.isOwn || one.since + LONGEST_ON_ITS_WAY_MS <= clock.now()));
      if (!checks.has(name) && forget(name, isOver)) checkLater();
    };

    try {
      return await run(edit);
    } finally {
      if (forget(name, () => false)) checkLater();
    }
  };
}

/**
 * Whoever has changed the latest version may have taken anything out of it. But if what was found is more like an outdated
 * version, only what is new in it counts.
 */
function withFound({ latest, outdated }: Known, found: Parts, isSaving: boolean): Known {
  if (isSameData(latest, found)) return { latest, outdated };
  let source: Outdated | null = null;
  let distance = apart(latest, found);
  for (const one of outdated) {
    const other = apart(one.version, found);
    if (other < distance) [source, distance] = [one, other];
  }
  if (!source) return { latest: found, outdated };
  const { base, isOwn, since } = source;
  // A click does so at once, while a text takes more time. A save on its way has yet to change it.
  const isTakenBack = distance === 0 && !isOwn && !isSaving;
  const merged = Object.entries(found).map(([part, value]) => {
    const ours = latest[part];
    if (typeof value === 'string') return [part, joinTexts(String(ours), value, [String(base[part])])];
    return [part, isSameData(value, base[part]) && !isTakenBack ? ours : value];
  });
  return {
    latest: Object.fromEntries(merged),
    outdated: [...outdated, { version: found, base: found, isOwn: false, since }],
  };
}

/** Returns how much two versions differ. */
const apart = (one: Parts, other: Parts): number =>
  Object.entries(one).reduce((sum, [part, value]) => {
    const theirs = other[part];
    if (typeof value === 'string') return sum + wordsApart(value, String(theirs));
    return sum + (isSameData(value, theirs) ? 0 : 1);
  }, 0);
