import { constants, setPriority } from 'node:os';
import { parentPort } from 'node:worker_threads';
import { play, type WindowCode } from './play';

/** Loads the modules of a window separately for each machine, since they keep state. */
const loadWindow = (machine: string) =>
  import(/* @vite-ignore */ new URL(`./window.js?${machine}`, import.meta.url).href);

const code = Object.fromEntries(
  await Promise.all(['desk', 'laptop', 'noor', 'newcomer'].map(async (name) => [name, await loadWindow(name)])),
) as WindowCode;

setPriority(constants.priority.PRIORITY_BELOW_NORMAL); // other tests at the same time may wait for real clocks

parentPort?.on('message', async (seed: number) => parentPort?.postMessage(await play(seed, code)));
