/*
 * Judges a finished day by comparing three accounts of it: what the person sent and drafted, what
 * the gateway recorded, and what the windows show. The gateway's log is read once, and each check
 * turns it into lines of text that describe problems, so an empty list means that nothing was
 * found. Lost messages, repeated tools and repeated notes are looked for first; then a second
 * window is opened and compared with the one that lived through the day.
 */
import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Person } from '../app/page';
import { firstDifference } from '../simulation/first-difference';
import { type LoggedThread, readLog } from './gateway-log';
import { numbersIn } from './letters';
import { until } from './time';
import type { Workday } from './workday';
import type { World } from './world';

/** Returns what is wrong after the day, once the network works again. */
export async function findProblems(world: World, day: Workday): Promise<string[]> {
  const log = await readLog(world.elsewhere);
  return [
    ...findLostLetters(day, log),
    ...log.flatMap(findRepeatedTools),
    ...(await findRepeatedNotes(world.folder, log)),
    ...(await compareWindows(world, day, log)),
  ];
}

/**
 * Checks that every message is there once, and in order. After a turn that failed, messages that waited for its end are
 * still in the queue.
 */
function findLostLetters({ letters }: Workday, log: readonly LoggedThread[]): string[] {
  const arrived = log.flatMap(({ said, waiting }) => [...said, ...waiting].flatMap(numbersIn));
  // A letter's index is the number in its text. One arrival is right, and none is accepted only if
  // the letter may be lost; two are reported even then.
  const counts = letters.flatMap(({ text, mayBeLost }, number) => {
    const count = arrived.filter((other) => other === number).length;
    return count === 1 || (count === 0 && mayBeLost) ? [] : `"${text}" has reached the gateway ${count} times`;
  });
  const disorder = log.flatMap(({ title, said }) => {
    const inTime = said.flatMap(numbersIn).filter((number) => !letters[number]?.isLate);
    // Late letters are already left out. Of 3, 5, 4 with a late 4, the numbers 3 and 5 remain and
    // pass; if 4 is not late, it is reported. The first number is compared with -1, so 0 can come
    // first.
    const isInOrder = inTime.every((number, index) => number > (inTime[index - 1] ?? -1));
    return isInOrder ? [] : `"${title}" has messages in the order ${inTime.join(', ')}`;
  });
  return [...counts, ...disorder];
}

function findRepeatedTools({ title, toolCalls }: LoggedThread): string[] {
  // A call that ended once without having been dispatched passes. One that was dispatched once and
  // never ended is reported, and so is one dispatched twice that ended once.
  return [...toolCalls].flatMap(([id, { dispatched, completed }]) =>
    dispatched > 1 || completed !== 1
      ? `tool call ${id} in "${title}" has begun ${dispatched} times and ended ${completed} times`
      : [],
  );
}

/** Checks that no note stands in more lines than the agent wrote. */
async function findRepeatedNotes(folder: string, log: readonly LoggedThread[]): Promise<string[]> {
  const files = (await readdir(folder, { recursive: true })).filter((path) => path.endsWith('vorn-note.md'));
  const texts = await Promise.all(files.map((path) => readFile(join(folder, path), 'utf8')));
  const lines = texts.flatMap((text) => text.split('\n').filter(Boolean)).map((line) => numbersIn(line)[0]);
  return log.flatMap(({ notes }) =>
    [...notes].flatMap(([number, asked]) => {
      // The number asked for counts how often calls that append this note were dispatched. Fewer
      // lines than that pass, since only surplus lines show a repetition.
      const written = lines.filter((other) => other === number).length;
      return written > asked ? `note ${number} was written ${written} times, and asked for ${asked} times` : [];
    }),
  );
}

/** Checks that the window shows what a new window shows, and that both agree with the gateway. */
async function compareWindows({ application }: World, { drafts, person }: Workday, log: readonly LoggedThread[]) {
  const problems: string[] = [];
  const check = async (what: string, isSo: () => unknown) =>
    until(what, isSo, 30_000).catch(({ message }: Error) => void problems.push(message));

  const newcomer = await person.openWindow();
  await newcomer.threads().getByRole('listitem').first().waitFor();

  // Holds the outcome of the latest comparison: after a failed check it says where the windows
  // still differ, and after a successful one it is null.
  let difference: string | null = null;
  const isSame = async (read: (one: Person) => Promise<unknown>) => {
    const [seen, truth] = await Promise.all([person, newcomer].map(read));
    difference = firstDifference(seen, truth, 'it');
    return difference === null;
  };
  await check('both windows list the same threads', () => isSame((one) => one.threadRows()));
  if (difference) problems.push(difference);

  for (const { title, said } of log) {
    await Promise.all([person, newcomer].map((one) => one.openThread(title)));
    await check(`both windows show the same of "${title}"`, () =>
      isSame(async (one) => {
        await one.unfoldAll(); // what a window has open also depends on what people saw happen there
        // A text of 200 characters becomes pieces of 80, 80 and 40, so a difference points to one
        // piece.
        return (await one.readAll()).map(inPieces);
      }),
    );
    if (difference) problems.push(difference);
    const shown = (await person.readAll()).filter((text) => text.startsWith('You'));
    const wrong = firstDifference(
      shown,
      said.map((text) => `You: ${text}`),
      `what the user said in "${title}"`,
    );
    if (wrong) problems.push(wrong);
    const draft = await person.textIn(person.message());
    if (draft !== (drafts.get(title) ?? '')) problems.push(`the composer of "${title}" holds "${draft}"`);
  }
  for (const [name, one] of Object.entries({ 'the window': person, 'a new window': newcomer })) {
    await check(`${name} has no unread threads`, async () =>
      (await one.threadRows()).every(({ state }) => state !== 'Unread'),
    );
    await check(`${name} shows no error`, async () => (await one.errors().count()) === 0);
    await check(`${name} is connected`, async () => (await one.lostConnection().count()) === 0);
  }
  // The first window has to be in front again, since the search for growth goes on in it.
  await newcomer.page.close();
  await application.page.bringToFront();
  return problems;
}

/** Cuts a long text into pieces, so that a difference is easy to find. */
const inPieces = (text: string) => text.match(/.{1,80}/gs) ?? [];
