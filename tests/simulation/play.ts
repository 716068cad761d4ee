import { format } from 'node:util';
import { deeds } from './deeds';
import { Dice } from './dice';
import { close, compareWithNewcomer } from './expectations';
import { Letters } from './letters';
import { Machine } from './machine';
import { mishaps } from './mishaps';
import type * as windowModule from './window';
import type { OpenWindow } from './window';
import { startWorld } from './world';

export interface Outcome {
  seed: number;
  problems: string[];
  journal: string;
}

/** The modules of a window, loaded separately for each machine. */
export type WindowCode = Record<'desk' | 'laptop' | 'noor' | 'newcomer', typeof windowModule>;

const STEPS = 60;
/** How long nothing more goes wrong at the end. Even the longest pause before another attempt is over by then. */
const CALM_MS = 10 * 60_000;

/** What windows may log. Everything else, even from the gateway, is a fault. */
const connectionTrouble = /^\[(ws-transport|notification)\] (liveness|connect timeout|\w+ close|channel_seq|failed)/;

/**
 * Plays the story of a seed: people work at their machines while much goes wrong, and then everything works again.
 * Returns what was wrong afterwards.
 */
export async function play(seed: number, code: WindowCode): Promise<Outcome> {
  const dice = new Dice(seed);
  const world = await startWorld(dice);
  const { time, journal } = world;
  const letters = new Letters();
  const problems: string[] = [];
  for (const name of ['info', 'warn', 'error'] as const) {
    console[name] = (...words) => {
      const line = format(...words);
      journal.add('', line);
      if (!connectionTrouble.test(line)) problems.push(line);
    };
  }

  const desk = new Machine('desk', 0, world, code.desk);
  const laptop = new Machine('laptop', 0, world, code.laptop);
  const noor = new Machine('noor', 1, world, code.noor);
  const machines = [desk, laptop, noor];
  for (const machine of machines) {
    await machine.signIn();
    machine.startToolbox();
    machine.openWindow();
  }
  for (const name of ['Garden', 'Boat']) await desk.call('POST', '/api/projects', { name, devices: [] });

  const start = ({ name }: Machine, what: string, act: () => unknown) => {
    journal.add(name, what.toUpperCase());
    Promise.resolve()
      .then(act)
      .catch((error) => problems.push(`${name} ${what}: ${error?.stack ?? error}`));
  };
  const busy = [desk, desk, desk, laptop, laptop, noor];

  for (let step = 0; step < STEPS; step++) {
    const machine = dice.pick(busy) ?? desk;
    const { page } = machine;
    const mishap = dice.hits(0.2) ? dice.pickWeighted(mishaps) : undefined;
    if (mishap) start(machine, mishap.name, () => mishap.strike(machine, dice));
    else if (page && !page.clock.isAsleep) {
      const pause = () => time.wait(dice.between(100, 20_000));
      const person = { window: page.window, dice, letters, pause };
      const possible = deeds.flatMap(({ prepare, ...deed }) => ({ ...deed, act: prepare(person) }));
      const deed = dice.pickWeighted(possible.filter(({ act }) => act));
      if (deed?.act) start(machine, deed.name, deed.act);
    }
    await time.pass(dice.hits(0.1) ? dice.between(2000, 60_000) : dice.between(0, 1500));
  }

  journal.add('', 'From now on, all goes well.');
  for (const { page } of machines) {
    page?.clock.wake();
    page?.network.heal();
  }
  await time.pass(CALM_MS / 2);
  // A window notices a lost frame only when the next one comes, or with a new connection.
  for (const machine of [desk, noor]) await machine.rename('Box');
  for (const { page } of machines) {
    for (const socket of page?.network.sockets ?? []) if (/tasks/.test(socket.path)) socket.closeFromAfar(1006);
  }
  await time.pass(CALM_MS / 2);
  const robin = await compareWithNewcomer([desk, laptop], code.newcomer);
  const other = await compareWithNewcomer([noor], code.newcomer);
  problems.push(...robin.problems, ...other.problems);
  const isOpen = (window: OpenWindow) => machines.some(({ page }) => page?.window === window);
  problems.push(...letters.findProblems({ ...robin.inThreads, ...other.inThreads }, isOpen));
  for (const machine of machines) problems.push(...(await close(machine)));
  await world.end();
  for (const problem of problems) journal.add('', problem);
  return { seed, problems, journal: journal.toString() };
}
