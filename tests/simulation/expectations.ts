import { BACKFILL_PAGE } from '@vorn/gateway-api/threads';
import { firstDifference } from './first-difference';
import { Machine } from './machine';
import type { View } from './view';
import type * as windowModule from './window';
import type { OpenWindow } from './window';

const MINUTE_MS = 60_000;
const ANSWER_MS = 1000;

/** Checks that windows which were open all along show the same as one that is opened now. */
export async function compareWithNewcomer(machines: readonly Machine[], code: typeof windowModule) {
  const [first] = machines;
  if (!first) return { problems: [], inThreads: {} };
  const { world } = first;
  const problems: string[] = [];
  const newcomer = new Machine('newcomer', first.person, world, code);
  await newcomer.signIn();
  const { window } = newcomer.openWindow();
  await world.time.pass(MINUTE_MS);
  await Promise.all([window.state().fetchArchivedThreads(), world.time.pass(MINUTE_MS)]);
  const threadIds = [...window.threads(), ...window.archivedThreads()];
  const lookAtAll = (visitor: OpenWindow) => {
    for (const id of threadIds) void visitor.open(id).then(() => visitor.readAll(id));
  };
  lookAtAll(window);
  await world.time.pass(MINUTE_MS);

  const compare = ({ name, page }: Machine, when: string) => {
    const differences = page ? findDifferences(page.window.view(), window.view()) : [];
    problems.push(...differences.map((difference) => `${name} ${when}: ${difference}`));
  };
  for (const machine of machines) {
    compare(machine, 'as it stands');
    if (machine.page) lookAtAll(machine.page.window);
  }
  await world.time.pass(MINUTE_MS);
  for (const machine of machines) compare(machine, 'with all threads open');
  // Reading a thread on one machine marks it as read on the others. So this is compared only after everybody has read
  // everything.
  for (const { name, page } of [newcomer, ...machines]) {
    const unread = page?.window.view().unread.filter((id) => threadIds.includes(id)) ?? [];
    problems.push(...unread.map((id) => `${name} has read ${id}, which still shows as unread`));
  }
  const { inThreads } = window.view();
  const messages = new Set(
    Object.values(inThreads).flatMap((thread) => idsOf(thread.messages).concat(idsOf(thread.queue))),
  );
  for (const { name, page } of machines) {
    const blinked = [...(page?.window.vanishedMessages ?? [])].filter((id) => messages.has(id));
    problems.push(...blinked.map((id) => `${name} did not show message ${id} for a while`));
  }
  problems.push(...(await close(newcomer)));
  return { problems, inThreads };
}

function findDifferences(seen: View, truth: View): string[] {
  // Archived workspaces are in no list, so a window may keep an old state of one.
  const workspaces = pick(seen.workspaces, truth.workspaces);
  const inThreads = Object.fromEntries(Object.entries(seen.inThreads).map(asInWindow(truth)));
  return [
    firstDifference(seen.threads, truth.threads, 'threads'),
    firstDifference(workspaces, truth.workspaces, 'workspaces'),
    firstDifference(seen.projects, truth.projects, 'projects'),
    firstDifference(seen.devices, truth.devices, 'devices'),
    firstDifference(seen.asks, truth.asks, 'asks'),
    firstDifference(seen.inThreads, inThreads, 'in thread'),
  ].flatMap((difference) => difference ?? []);
}

/**
 * Returns what a window should show of a thread. A message that arrived while the agent was busy is in the gateway's
 * queue. All windows show it there, except for the one that sent it, which shows it in the transcript already.
 */
const asInWindow =
  (truth: View) =>
  ([id, { messages, underWay, goal, beside }]: [string, View['inThreads'][string]]) => {
    const thread = truth.inThreads[id];
    const lastSeq = thread?.messages.at(-1)?.seq ?? 0;
    const queue = thread?.queue ?? [];
    const start = thread?.messages.findIndex((message) => message.id === messages[0]?.id) ?? 0;
    return [
      id,
      {
        ...thread,
        /** Only as far back as this window has loaded. */
        messages: thread?.messages.slice(Math.max(0, start)),
        queue: queue.filter((row) => !underWay.includes(row.id)),
        /** A window that comes later knows the goal only if the last page of the log tells of it. */
        goal: thread?.goal ?? (lastSeq >= BACKFILL_PAGE ? goal : undefined),
        beside: beside && thread?.beside,
        underWay: underWay.filter((messageId) => queue.some((row) => row.id === messageId)),
      },
    ];
  };

function idsOf(rows: readonly { id: string }[]) {
  return rows.map(({ id }) => id);
}

function pick<Value>(values: Record<string, Value>, keys: object) {
  return Object.fromEntries(Object.entries(values).filter(([key]) => key in keys));
}

/** Closes a machine's window, and returns what it leaves open. */
export async function close({ name, page, world }: Machine): Promise<string[]> {
  if (!page) return [];
  page.window.end();
  await world.time.pass(ANSWER_MS); // a request may be on its way
  const sockets = page.network.sockets.filter(({ isInUse }) => isInUse).length;
  const leftovers = { sockets, timers: page.clock.pending };
  page.network.end();
  return Object.entries(leftovers).flatMap(([what, count]) =>
    count > 0 ? `${name} leaves ${count} ${what} behind` : [],
  );
}
