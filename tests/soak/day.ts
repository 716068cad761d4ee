import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Dice } from '../simulation/dice';
import { findProblems } from './expectations';
import { findGrowth } from './growth';
import { troubleNetwork } from './troubles';
import { Workday } from './workday';
import { openWorld } from './world';

export interface DayPlan {
  seed: number;
  threads: number;
  /** In how many threads the agent always has something to do. */
  busyThreads: number;
  workMs: number;
  /** How often the page crashes. */
  crashes: number;
  /** How many equal rounds of work follow. They must leave nothing behind. */
  rounds: number;
}

/** Lets a person work over a bad network. Returns what is wrong afterwards. */
export async function liveThrough(
  { seed, threads, busyThreads, workMs, crashes, rounds }: DayPlan,
  tell: (text: string) => void,
) {
  const dice = new Dice(seed);
  const world = await openWorld();
  const { application, relay } = world;
  let calm = async () => {};
  const tellAll = (problems: string[]) => {
    for (const problem of problems) tell(`PROBLEM ${problem}`);
    return problems;
  };
  try {
    const day = new Workday(world, dice, tell, busyThreads);
    calm = troubleNetwork(relay, new Dice(seed + 1e6), tell);
    for (let count = 0; count < threads; count++) await day.begin();
    for (let crash = 0; crash < crashes; crash++) {
      await day.work(workMs / (crashes + 2));
      tell('the page crashes');
      await world.crashPage();
      await day.afterCrash();
    }
    await day.work(workMs / (crashes + 2));
    await calm();
    tell('the machine sleeps');
    await world.sleep(2000);
    calm = troubleNetwork(relay, new Dice(seed + 2e6), tell);
    await day.work(workMs / (crashes + 2));
    await calm();
    tell('all is well again');
    await day.finish();
    tell('all is done');
    const problems = tellAll(await findProblems(world, day));
    tell('the same work again and again');
    return [...problems, ...tellAll(await findGrowth(world, rounds, tell))];
  } catch (error) {
    const picture = join(tmpdir(), `soak-${seed}.png`);
    await application.page.screenshot({ path: picture }).catch(() => {}); // the window may be what is gone
    tell(`${picture} shows the window. The application's log ends so:\n${application.log().slice(-5000)}`);
    throw error;
  } finally {
    await calm();
    await world.close();
  }
}
