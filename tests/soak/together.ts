import { randomUUID } from 'node:crypto';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { TestClient } from '@vorn/gateway/test-client';
import { launch } from '../app/launch';
import { Person } from '../app/page';
import { openRelay } from '../app/relay';
import { Dice } from '../simulation/dice';
import { findWrongWords } from './record';
import { watchRequests } from './requests';
import { until, wait } from './time';
import { troubleAnswers, troubleNetwork } from './troubles';
import { Words, wordsIn } from './words';
import { startGateway } from './world';
import { BUSY_THREADS, PROJECT, QUIET_THREAD, TASK, Writer } from './writer';

/** How long a single step of a writer may take. */
const STEP_MS = 30_000;
/** How long a connection may fail. Some requests then wait longer than the application does. */
const LONGEST_FAILURE_MS = 13_000;
/** How soon all texts must have come to rest once the network works. Most of that time, the application waits. */
const RESTING_MS = 60_000;

export interface WritingPlan {
  seed: number;
  workMs: number;
}

/**
 * Lets people write in the same places at once, on two devices and at three windows, while answers get lost or come
 * late. Returns what is wrong with their texts afterwards.
 */
export async function writeTogether({ seed, workMs }: WritingPlan, tell: (text: string) => void): Promise<string[]> {
  const folder = await mkdtemp(join(tmpdir(), 'soak-'));
  const words = new Words();
  const texts = new Map<string, string[]>();
  const { gateway, port } = await startGateway(join(folder, 'gateway'));
  const url = `http://127.0.0.1:${port}`;
  const elsewhere = await TestClient.signIn(url);
  await prepare(elsewhere);
  const openDevice = async (name: string) => {
    const relay = await openRelay(port, watchRequests(name, words, texts));
    const application = await launch({ profile: join(folder, name), gateway: `http://127.0.0.1:${relay.port}` });
    const person = new Person(application);
    await person.threads().waitFor();
    return { relay, application, person };
  };
  const devices = await Promise.all(['laptop', 'desktop'].map(openDevice));
  const [laptop, desktop] = devices.map(({ person }) => person) as [Person, Person];
  const troubles: (() => Promise<void>)[] = [];
  const calm = async () => void (await Promise.all(troubles.splice(0).map((end) => end())));
  try {
    const persons = { ada: laptop, bea: await laptop.openWindow(), cem: desktop };
    const writers = Object.entries(persons).map(([name, person], index) => {
      person.page.setDefaultTimeout(STEP_MS);
      return new Writer(name, person, new Dice(seed * 10 + index), words, tell);
    });
    troubles.push(
      ...devices.map(({ relay }, index) =>
        troubleNetwork(relay, new Dice(seed + (index + 1) * 1e6), tell, LONGEST_FAILURE_MS),
      ),
      troubleAnswers(url, new Dice(seed + 3e6)),
    );
    const tries = (await Promise.all(writers.map((writer) => writer.work(workMs)))).flat();
    await calm();
    const done = tries.filter(({ isDone }) => isDone).length;
    tell(`all is well again; ${done} of ${tries.length} deeds were done, and ${words.all.length} words written`);
    const problems = [...findImpossible(tries), ...(await findProblemsAtRest(writers))];
    for (const problem of problems) tell(`PROBLEM ${problem}`);
    return problems;
  } finally {
    await calm();
    await Promise.all(devices.map(({ application }) => application.close()));
    for (const { relay } of devices) relay.close();
    gateway.stdin?.end();
    await rm(folder, { recursive: true, force: true, maxRetries: 5 });
  }

  /** Returns what is wrong once nothing changes any more. */
  async function findProblemsAtRest(writers: readonly Writer[]): Promise<string[]> {
    for (const end = Date.now() + RESTING_MS; ; await wait(2000)) {
      const unsent = new Map<string, string[]>();
      for (const { name, person } of writers) {
        for (const other of writers) await other.person.setInUse(other.person === person); // keys reload the one in use
        const texts = await person.unsent();
        unsent.set(name, texts);
        for (const text of texts)
          for (const word of wordsIn(text)) words.note(word, `${name}'s window has it as unsent`);
      }
      const problems = await findWrongWords(elsewhere, words, unsent);
      if (problems.length > 0 && Date.now() < end) continue;
      for (const [name, texts] of unsent) if (texts.length > 0) tell(`${name} still has: ${texts.join(' | ')}`);
      return problems;
    }
  }
}

/** Returns what people have often tried and could never do. */
function findImpossible(tries: readonly { name: string; isDone: boolean }[]): string[] {
  return [...new Set(tries.map(({ name }) => name))].flatMap((name) => {
    const same = tries.filter((one) => one.name === name);
    return same.length > 3 && same.every(({ isDone }) => !isDone) ? `whoever ${name}, does so in vain` : [];
  });
}

/** Makes what all writers write in. */
async function prepare(person: TestClient) {
  const { project } = (await person.call('POST', '/api/projects', { name: PROJECT, devices: [] })).body;
  for (const prompt of [...BUSY_THREADS, QUIET_THREAD]) {
    await person.call('POST', '/api/tasks', { id: randomUUID(), project_id: project.id, prompt, title: prompt });
  }
  await person.call('POST', '/api/dashboard/refresh');
  const latest = async () => (await person.call('GET', '/api/dashboard/latest')).body;
  await until('there is a briefing', async () => (await latest()).status === 'completed');
  await person.call('POST', '/api/dashboard/todos', { text: TASK });
}
