import type { Clock } from '@vorn/gateway-api/clock';
import { mayHaveArrived } from '../sending/delivery';
import { joinTexts } from '../text/join-texts';
import { isSameData } from './same-data';
import type { StorePorts } from './store-context';

/**
 * When it is looked up whether a save has lasted. Two devices that save at the same moment are done by then, and nobody
 * has had the time to read the new text at another device and to change it there.
 */
const SETTLING_MS = 2000;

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

interface RecentSave<Stored = Parts> {
  at: number;
  before: Stored;
  after: Stored;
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
 */
export function createSharedSaves({ clock, inOneWindow, onHttpError }: Options) {
  const recentSaves = new Map<string, readonly RecentSave[]>();
  const checks = new Map<string, () => void>();

  /** An answer that was long on its way may lack what others have saved since. */
  async function readFresh<Stored>(read: () => Promise<Stored>): Promise<Stored> {
    for (let tries = 1; ; tries++) {
      const begun = clock.monotonicNow();
      const stored = await read();
      if (clock.monotonicNow() - begun <= SETTLING_MS || tries === MOST_READINGS) return stored;
    }
  }

  return async function saveShared<Stored extends Parts>(name: string, { read, edit, write }: SharedSave<Stored>) {
    const run = (change: typeof edit): Promise<Stored> =>
      inOneWindow(name, async () => {
        const stored = await readFresh(read);
        const recent = (recentSaves.get(name) ?? []) as RecentSave<Stored>[];
        const kept = withLost(stored, recent);
        const whole = { ...kept, ...change(kept) };
        const changed = Object.entries(whole).filter(([part, value]) => !isSameData(value, stored[part]));
        if (changed.length === 0) return whole;
        await write(Object.fromEntries(changed) as Partial<Stored>, whole);
        const at = clock.now();
        const latest = recent.filter((save) => at - save.at <= SETTLING_MS);
        recentSaves.set(name, [...latest, { at, before: stored, after: whole }]);
        return whole;
      });
    const checkAfter = (ms: number) => {
      checks.get(name)?.();
      checks.set(
        name,
        clock.after(ms, () => void check(ms)),
      );
    };
    /** Is followed by another one only if the service can't be asked, or two devices might go on for ever. */
    const check = async (waited: number) => {
      checks.delete(name);
      try {
        await run(() => ({}));
      } catch (error) {
        if (!checks.has(name) && mayHaveArrived(error)) return checkAfter(2 * waited);
        onHttpError(`checkSaved ${name}`, error);
      }
      if (!checks.has(name)) recentSaves.delete(name);
    };
    const saved = await run(edit);
    checkAfter(SETTLING_MS);
    return saved;
  };
}

/**
 * Returns what is stored together with what was just saved, if somebody has written over that without having read it. They
 * have then changed something else. Who has read it may also have taken it back.
 */
function withLost<Stored extends Parts>(stored: Stored, recent: readonly RecentSave<Stored>[]): Stored {
  const versions = recent.flatMap(({ before, after }) => [before, after]);
  const latest = versions.at(-1);
  if (!latest || versions.some((version) => isSameData(version, stored))) return stored;
  const kept = Object.entries(stored).map(([part, value]) => {
    const isOurs = recent.some(({ before, after }) => !isSameData(before[part], after[part]));
    const known = versions.map((version) => version[part]);
    if (!isOurs) return [part, value];
    if (typeof value === 'string') return [part, joinTexts(String(latest[part]), value, known.map(String))];
    return [part, known.some((one) => isSameData(one, value)) ? latest[part] : value];
  });
  return Object.fromEntries(kept) as Stored;
}
