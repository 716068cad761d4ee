/*
 * Lists the things that can go wrong, from which `play` draws by weight. `play` doesn't wait for a
 * `strike` to finish, so mishaps can overlap, even on one machine. The longer ones change the
 * page's state, wait in virtual time and then undo the change. They keep the page they began with,
 * so the undoing never lands on a window opened meanwhile.
 */
import type { Dice } from './dice';
import type { Machine } from './machine';

interface Mishap {
  weight: number;
  name: string;
  strike(machine: Machine, dice: Dice): unknown;
}

const CLOSE_CODES = [1000, 1006, 1012, 4009, 4429];

/**
 * What can happen to a machine, its network and its window. Some mishaps take a while, and `strike` returns after that.
 */
export const mishaps: readonly Mishap[] = [
  {
    weight: 4,
    name: 'has a bad network',
    async strike({ page, world }, dice) {
      if (!page) return;
      page.network.trouble = dice.between(0.1, 0.7);
      // Applies to each crossing: with an upper bound of 3000, a request and its answer can take
      // up to 6 seconds together.
      page.network.delaysMs = [20, dice.between(100, 4000)];
      await world.time.wait(dice.between(1000, 60_000));
      page.network.heal();
    },
  },
  {
    weight: 3,
    name: 'loses a socket',
    strike({ page }, dice) {
      const socket = dice.pick(page?.network.sockets.filter(({ isInUse }) => isInUse) ?? []);
      socket?.closeFromAfar(dice.pick(CLOSE_CODES) ?? 1006);
    },
  },
  {
    weight: 3,
    name: 'has a socket that falls silent',
    strike: ({ page }, dice) => dice.pick(page?.network.sockets ?? [])?.fallSilent(),
  },
  {
    weight: 4,
    name: 'misses frames',
    strike({ page }, dice) {
      const socket = dice.pick(page?.network.sockets ?? []);
      // Rounds up, so 3.2 loses the next four frames that can get lost. A new count replaces what
      // was left of an earlier one.
      if (socket) socket.framesToLose = Math.ceil(dice.between(0, 12));
    },
  },
  { weight: 1, name: 'loses all connections at once', strike: ({ page }) => page?.network.breakOff() },
  {
    weight: 2,
    name: 'can open no sockets',
    async strike({ page, world }, dice) {
      if (!page) return;
      page.network.refusesSockets = true;
      for (const socket of page.network.sockets) socket.closeFromAfar(1006);
      await world.time.wait(dice.between(1000, 60_000));
      page.network.refusesSockets = false;
    },
  },
  {
    weight: 3,
    name: 'is offline',
    async strike({ page, world }, dice) {
      page?.network.setOnline(false);
      await world.time.wait(dice.between(100, 60_000));
      page?.network.setOnline(true);
    },
  },
  {
    weight: 2,
    name: 'sleeps',
    async strike({ page, world }, dice) {
      page?.clock.sleep();
      page?.network.breakOff();
      await world.time.wait(dice.between(1000, 300_000));
      // `wake` only schedules the overdue timers, so the listeners that `resume` calls run before
      // them.
      page?.clock.wake();
      page?.network.resume();
    },
  },
  {
    weight: 1,
    name: 'gets a new token',
    async strike(machine) {
      await machine.signIn();
      // The sockets close only after `signIn`, so a window that reconnects finds the new token.
      for (const socket of machine.page?.network.sockets ?? []) socket.closeFromAfar(4001);
    },
  },
  {
    weight: 1,
    name: 'closes its window and opens a new one',
    strike(machine) {
      machine.closeWindow();
      machine.openWindow();
    },
  },
];
