import { Person } from '../app/page';
import { atThisLoad, until } from './time';
import { heldBy, watchPage, weighPage } from './watched-page';
import { answerInView } from './workday';
import type { World } from './world';

/**
 * What each round may leave behind: the application keeps its latest log lines and requests, and its code is compiled.
 */
const LEEWAY: Record<string, number> = { objects: 700, nodes: 10, listeners: 2 };
const HEAP_LEEWAY = 256 * 1024;
/** Longer than any pause after which the window asks again for what failed in an outage. */
const SETTLING_MS = 40_000;

interface Task {
  title: string;
  workspace_id: string;
}

const messages = ['write', 'approval', 'command', 'tools', 'note', 'rewrite'];

/**
 * Repeats the same round: threads begin, the network fails, the agent finishes, and everything is closed and deleted.
 * Returns what is left of that, or grows.
 */
export async function findGrowth(world: World, rounds: number, tell: (text: string) => void): Promise<string[]> {
  const { application, relay, elsewhere, processes } = world;
  const person = new Person(application);
  await closeTabs();
  const session = await watchPage(person);
  await person.threads().waitFor();

  const problems: string[] = [];
  const weights: Record<string, number>[] = [];
  // The page keeps the latest transcripts, and loads some things when they are first needed. Both must have happened
  // before anything is counted.
  for (const title of await person.threadTitles()) await person.openThread(title);
  await play('the first round');
  await until(
    'no thread is followed when all tabs are closed',
    async () =>
      !Object.keys(await count())
        .join()
        .includes('/ws/tasks/'),
  );
  const before = await count();
  await deleteThreads('the first round');
  for (let index = 1; index <= rounds; index++) {
    const round = `round ${index}`;
    await play(round);
    problems.push(...(await findLeftovers(round, before)));
    await deleteThreads(round);
    weights.push(await weigh());
    tell(
      Object.entries(weights.at(-1) ?? {})
        .map(([what, weight]) => `${what} ${weight}`)
        .join(', '),
    );
  }
  return [...problems, ...findSteadyGrowth(weights)];

  async function play(round: string) {
    for (const message of messages) {
      await person.newThread();
      await person.say(`${message} in ${round}`);
    }
    relay.cut();
    await until('the agent rests', async () => {
      const rows = (await person.threadRows()).filter(({ title }) => title.includes(round));
      if (rows.find(({ state }) => state === 'Waits for you')) {
        await person.openThread(`approval in ${round}`);
        await answerInView(person);
      }
      return rows.length === messages.length && rows.every(({ state }) => !state || state === 'Unread');
    });
    await closeTabs();
  }

  async function deleteThreads(round: string) {
    const { tasks } = (await elsewhere.call('GET', '/api/tasks')).body as { tasks: Task[] };
    const workspace_ids = tasks.flatMap(({ title, workspace_id }) => (title.endsWith(round) ? workspace_id : []));
    await elsewhere.call('POST', '/api/workspaces/batch-delete', { workspace_ids });
    await until('the threads are gone', async () => !(await person.threadTitles()).join().includes(round));
  }

  async function closeTabs() {
    await until('only an empty tab is left', async () => {
      const tabs = (await person.tabs()).join();
      if (tabs === 'New thread' || tabs === '[New thread]') return true;
      if (tabs.includes('[')) await person.closeTab();
      else await person.newThread(); // a tab can't be closed while a page is in its place
      return false;
    });
  }

  async function weigh() {
    const { heap, ...page } = await weighPage(session);
    const heaps: [string, number][] = [['page', heap]];
    for (const [name, one] of processes) heaps.push([name, await one.heap()]);
    return { ...page, ...Object.fromEntries(heaps.map(([name, bytes]) => [`${name} heap`, bytes])) };
  }

  /** Returns what there is more of than before, after some time in which things may still close. */
  async function findLeftovers(round: string, before: Record<string, number>): Promise<string[]> {
    const end = Date.now() + atThisLoad(SETTLING_MS);
    for (;;) {
      const more = Object.entries(await count()).filter(([what, number]) => number > (before[what] ?? 0));
      if (more.length === 0 || Date.now() > end) {
        return more.map(
          ([what, number]) => `after ${round} there are ${number} of ${what}, and were ${before[what] ?? 0}`,
        );
      }
    }
  }

  async function count() {
    const held = await heldBy(application.page);
    const counts: Record<string, number> = { "the page's workers": held.workers };
    const add = (what: string) => {
      counts[what] = (counts[what] ?? 0) + 1;
    };
    for (const url of held.sockets) add(`the page's socket ${new URL(url).pathname}`);
    for (const caller of held.timers) add(`the page's timer set at\n${caller}\n`);
    for (const path of relay.webSockets()) add(`the WebSocket ${path}`);
    for (const [name, one] of processes) for (const kind of await one.resources()) add(`${name}'s ${kind}`);
    return counts;
  }
}

/** Finds what grows in every round, since a leak does. A single step tells nothing. */
function findSteadyGrowth(weights: readonly Record<string, number>[]): string[] {
  return Object.keys(weights[0] ?? {}).flatMap((what) => {
    const values = weights.map((weight) => weight[what] ?? 0);
    const steps = values.slice(1).map((value, index) => value - (values[index] ?? 0));
    const leastStep = Math.min(...steps);
    return steps.length > 1 && leastStep > (LEEWAY[what] ?? HEAP_LEEWAY)
      ? `${what} grows in every round: ${values.join(', ')}`
      : [];
  });
}
