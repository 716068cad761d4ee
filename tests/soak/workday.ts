import type { Locator } from 'playwright';
import { Person } from '../app/page';
import type { Dice } from '../simulation/dice';
import { readLog } from './gateway-log';
import { type Letter, numbersIn } from './letters';
import { atThisLoad, until, wait } from './time';
import type { World } from './world';

/** The first words of messages. Each starts a scenario of the scripted agent. */
const scenarios = [
  ...['look', 'write', 'write', 'rewrite', 'markdown', 'tools', 'note', 'note', 'note', 'approval', 'approvals'],
  ...['question', 'command', 'compact', 'model', 'subagent', 'error'],
];

/** How long it may take until a message that can't be sent comes back. */
const RETURN_MS = 60_000;

/** For answers to the agent's questions, since a question can vanish meanwhile. */
const BRIEFLY = { timeout: 3000 };

const promptCame = new Error('A prompt has taken the place of the composer.');

interface Deed {
  weight: number;
  name: string;
  act(): Promise<unknown>;
}

/** A person at work, who reads, writes and answers in many threads. */
export class Workday {
  /** All messages that were sent. The number in each text is its index here. */
  readonly letters: Letter[] = [];
  /** What the person has written and not sent, by the thread's title. */
  readonly drafts = new Map<string, string>();
  readonly person: Person;

  constructor(
    private readonly world: World,
    private readonly dice: Dice,
    private readonly tell: (text: string) => void,
    private readonly busyThreads: number,
  ) {
    this.person = new Person(world.application);
  }

  private readonly deeds: readonly Deed[] = [
    { weight: 10, name: 'writes', act: () => this.goOn() },
    { weight: 6, name: 'answers', act: () => this.answer() },
    { weight: 4, name: 'looks into a thread', act: () => this.look() },
    { weight: 2, name: 'closes a tab', act: () => this.person.closeTab() },
    { weight: 1, name: 'goes back', act: () => this.person.goBack() },
    { weight: 1, name: 'begins to write', act: () => this.draft() },
  ];

  /** Begins a thread with a message. */
  async begin() {
    await this.person.newThread();
    await this.write();
  }

  async work(ms: number) {
    const end = Date.now() + ms;
    while (Date.now() < end) {
      const deed = this.dice.pickWeighted(this.deeds) as Deed;
      await deed.act().catch((error) => {
        throw new Error(`The person ${deed.name} in vain.`, { cause: error });
      });
      await wait(this.dice.between(0, 150));
    }
  }

  /** Sends messages again that came back, and answers all that the agent still asks. */
  async finish() {
    const { person } = this;
    await until('the window is connected', async () => (await person.lostConnection().count()) === 0);
    await this.deliverAll();
    await until('the agent rests in all threads', async () => {
      const threads = await this.threads();
      const waiting = threads.find(({ state }) => state === 'Waits for you');
      if (!waiting) return threads.every(({ state }) => state !== 'Running');
      await person.openThread(waiting.title);
      await answerInView(person);
      return false;
    });
  }

  /** A crash takes drafts with it, and messages that were on their way. */
  async afterCrash() {
    this.drafts.clear();
    for (const letter of await this.missing()) letter.mayBeLost = true;
  }

  /** Returns the messages that the gateway doesn't have. */
  private async missing(): Promise<Letter[]> {
    const log = await readLog(this.world.elsewhere);
    const arrived = new Set(log.flatMap(({ said, waiting }) => [...said, ...waiting].flatMap(numbersIn)));
    return this.letters.filter((_, number) => !arrived.has(number));
  }

  private async deliverAll() {
    const end = Date.now() + atThisLoad(RETURN_MS);
    for (;;) {
      const missing = (await this.missing()).filter(({ mayBeLost }) => !mayBeLost);
      if (missing.length === 0) return;
      if (Date.now() > end) throw new Error(`Got lost: ${missing.map(({ text }) => text).join(', ')}`);
      await this.sendAllReturned();
    }
  }

  private async sendAllReturned() {
    const { person } = this;
    for (let left = await person.tabCount(); left > 0; left--) {
      await person.nextTab();
      if (await person.emptyTabInView().isVisible()) await this.sendReturned();
    }
    for (const { title } of await this.threads()) {
      await person.openThread(title);
      if (await this.sendReturned()) this.drafts.delete(title);
    }
  }

  /** Returns the threads, the oldest first. */
  private async threads() {
    const rows = await this.person.threadRows();
    return rows.sort((one, other) => numberIn(one.title) - numberIn(other.title));
  }

  /** Writes a new message in the thread in view and sends it, after any that came back. */
  private async write() {
    const { person, letters } = this;
    await this.sendReturned();
    const text = `${this.dice.pick(scenarios)} ${letters.length}`;
    letters.push({ text, isLate: false, mayBeLost: false });
    this.tell(`sends "${text}"`);
    await this.atComposer(async () => {
      if (!(await person.textIn(person.message())).includes(text)) {
        await person.message().press('Control+End'); // a message may have come back just now
        await person.page.keyboard.insertText(text);
      }
      await this.send();
    });
  }

  /** Sends the message once there is a connection. */
  private async send() {
    const { person } = this;
    await until('a message can be sent', async () => {
      if (await person.prompt().isVisible()) throw promptCame;
      return person.canSend();
    });
    await person.send();
  }

  /**
   * Does something in the composer. A prompt can take the composer's place at any moment: it is then answered, and
   * `act` repeated.
   */
  private async atComposer<Result>(act: () => Promise<Result>): Promise<Result> {
    const { person } = this;
    for (;;) {
      await until('the composer is there', async () => {
        // A field in which somebody writes stays beside a prompt, which they may not have seen yet.
        if ((await person.message().isVisible()) && !(await person.prompt().isVisible())) return true;
        await answerInView(person);
        return false;
      });
      try {
        return await act();
      } catch (error) {
        if (error !== promptCame && !(await person.prompt().isVisible())) throw error;
      }
    }
  }

  /** Sends messages again that could not be sent, and came back to the composer in view. */
  private async sendReturned(): Promise<boolean> {
    return this.atComposer(async () => {
      const text = await this.person.textIn(this.person.message());
      const numbers = numbersIn(text);
      if (numbers.length === 0) return false;
      this.tell(`sends again "${text}"`);
      for (const number of numbers) (this.letters[number] as Letter).isLate = true;
      await this.send();
      return true;
    });
  }

  private async goOn() {
    const thread = this.dice.pick(
      (await this.threads()).slice(0, this.busyThreads).filter(({ title }) => !this.drafts.has(title)),
    );
    if (!thread) return;
    await this.person.openThread(thread.title);
    await this.write();
  }

  private async draft() {
    const thread = this.dice.pick((await this.threads()).slice(this.busyThreads));
    if (!thread) return;
    await this.person.openThread(thread.title);
    const text = `draft-${this.letters.length}`;
    await this.atComposer(() => this.person.message().fill(text));
    this.drafts.set(thread.title, text);
  }

  private async look() {
    const thread = this.dice.pick(await this.threads());
    if (thread) await this.person.openThread(thread.title);
  }

  private async answer() {
    const thread = this.dice.pick((await this.threads()).filter(({ state }) => state === 'Waits for you'));
    if (!thread) return;
    await this.person.openThread(thread.title);
    await answerInView(this.person);
  }
}

/** Answers the prompt in the thread in view, if there is one. */
export async function answerInView(person: Person) {
  if (!(await appears(person.prompt()))) return;
  await until('the agent has its answer', async () => {
    if (!(await person.prompt().isVisible())) return true; // the gateway already had an earlier answer
    const answer = (await person.approval().isVisible()) ? person.allow(BRIEFLY) : person.choose('Green', BRIEFLY);
    return answer.then(
      () => true,
      () => false,
    );
  });
}

const numberIn = (text: string) => numbersIn(text)[0] ?? 0;

async function appears(locator: Locator) {
  try {
    await locator.waitFor({ timeout: 1500 });
    return true;
  } catch {
    return false;
  }
}
