import type { Locator } from 'playwright';
import type { Person } from '../app/page';
import type { Dice } from '../simulation/dice';
import { wait } from './time';
import type { Words } from './words';

/** What all writers know and write in. */
export const PROJECT = 'Trail map';
export const TASK = 'Ask the huts';
/** Nobody writes messages there, so that its goal and its answers stay. */
export const QUIET_THREAD = 'goal paused';
export const BUSY_THREADS = ['look at the trails', 'look at the map', 'look at the huts'];

/** The first words of messages. Each starts a scenario of the scripted agent. */
const scenarios = ['look', 'look', 'write', 'rewrite', 'sleep 5', 'reply', 'question', 'approval', 'compact', 'error'];

/** How soon clicks and keys count in what has just come up. */
const SETTLING_MS = 800;

/** For fields in view, which can go at any moment. */
const BRIEFLY = { timeout: 5000 };

interface Deed {
  weight: number;
  name: string;
  act(): Promise<unknown>;
}

/**
 * Writes behind what stands in a field, in a single step: a prompt can take its place. Returns what stood there, and the
 * tab in view.
 */
function writeAtEnd(field: HTMLElement | SVGElement, text: string) {
  field.focus();
  const isPlain = field instanceof HTMLTextAreaElement || field instanceof HTMLInputElement;
  const left = isPlain ? field.value : String(field.textContent);
  if (isPlain) field.setSelectionRange(-1, -1);
  else getSelection()?.setPosition(field.lastElementChild, field.lastElementChild?.childNodes.length);
  const isWritten = document.activeElement === field && document.execCommand('insertText', false, ` ${text}`);
  if (!isWritten) throw new Error('Nobody can write there now.'); // it has just gone, or is being saved
  return { left, tab: String(document.querySelector('[role=tab][aria-selected=true]')?.textContent) };
}

/** A person at one of several windows, who writes wherever the others write, too. */
export class Writer {
  constructor(
    readonly name: string,
    readonly person: Person,
    private readonly dice: Dice,
    private readonly words: Words,
    private readonly tell: (text: string) => void,
  ) {}

  private readonly deeds: readonly Deed[] = [
    { weight: 10, name: 'sends messages', act: () => this.sendMessages() },
    { weight: 6, name: 'answers', act: () => this.answer() },
    { weight: 2, name: 'begins a thread', act: () => this.beginThread() },
    { weight: 2, name: 'adds a task', act: () => this.addTask() },
    { weight: 1, name: 'makes a project', act: () => this.makeProject() },
    { weight: 2, name: "writes a task's note", act: () => this.noteTask() },
    { weight: 2, name: 'describes the project', act: () => this.describe() },
    { weight: 2, name: 'writes instructions', act: () => this.instruct() },
    { weight: 2, name: "writes a goal's conditions", act: () => this.setConditions() },
    { weight: 2, name: 'comments on an answer', act: () => this.comment() },
  ];

  /** Writes until the time is over. Returns what was tried, and whether it could be done. */
  async work(ms: number): Promise<{ name: string; isDone: boolean }[]> {
    const tries = [];
    for (const end = Date.now() + ms; Date.now() < end; ) {
      const { name, act } = this.dice.pickWeighted(this.deeds) as Deed;
      const failure = await act().then(
        () => null,
        ({ message }: Error) => message.replace(/\n.*/s, ''),
      );
      // A prompt takes a field's place, or the network is too slow for a dialog to close.
      if (failure) this.tell(`${this.name} ${name} in vain: ${failure}`);
      tries.push({ name, isDone: !failure });
      await wait(this.dice.between(0, 1000));
    }
    return tries;
  }

  /** Writes a new word at the end of a field, behind what stands there, and presses a key if asked. */
  private async write(kind: string, field: Locator, { before = '', key = '' } = {}) {
    const word = this.words.add(this.name, kind);
    const { tab, left } = await field.evaluate(writeAtEnd, before + word, BRIEFLY).catch((error) => {
      this.words.drop(word);
      throw error;
    });
    this.words.stands(word, tab, left);
    if (key) await this.person.page.keyboard.press(key);
  }

  private async openProject() {
    // A click beside the form keeps its text, which Escape would discard.
    if (await this.person.newProjectName().isVisible()) await this.person.page.mouse.click(5, 300);
    if (await this.person.isInSettings()) await this.person.leaveSettings();
    if ((await this.person.project()) !== PROJECT) await this.person.openProject(PROJECT);
  }

  private async openThread(titles: readonly string[]) {
    await this.openProject();
    await this.person.openThread(this.dice.pick(titles) as string);
  }

  private async sendMessages() {
    await this.openThread(BUSY_THREADS);
    for (let left = Math.floor(this.dice.between(1, 6)); left > 0; left--) await this.sendMessage();
  }

  private async beginThread() {
    await this.openProject();
    await this.person.newThread();
    await this.sendMessage();
  }

  /** Sends a message. What has come back to the field is sent first or together with it, or left to wait once more. */
  private async sendMessage() {
    const { person, dice } = this;
    if (await person.prompt().isVisible()) return this.answerInView();
    const field = person.message();
    if (dice.hits(0.5) && (await field.inputValue(BRIEFLY))) await field.press('Enter', BRIEFLY);
    await this.write('message', field, { before: `${dice.pick(scenarios)} `, key: dice.hits(0.95) ? 'Enter' : '' });
    await wait(dice.between(0, 600));
  }

  private async answer() {
    await this.openProject();
    const waiting = (await this.person.threadRows()).filter(({ state }) => state === 'Waits for you');
    const thread = this.dice.pick(waiting);
    if (!thread) return;
    await this.person.openThread(thread.title);
    await this.answerInView();
  }

  private async answerInView() {
    const { person, dice } = this;
    await wait(SETTLING_MS);
    if (await person.approval().isVisible()) return person.allow();
    if (!(await person.answer().isVisible())) return;
    const canChoose = await person.option('Green').isVisible();
    // An option would replace an answer that has come back.
    if (canChoose && dice.hits(0.3) && !(await person.answer().inputValue(BRIEFLY))) return person.choose('Green');
    await this.write('answer', person.answer(), { key: 'Enter' });
  }

  private async addTask() {
    await this.openProject();
    await this.person.goHome();
    await this.write('task', this.person.newTask(), { before: 'Buy ', key: 'Enter' });
  }

  private async makeProject() {
    await this.openProject();
    await this.person.beginProject();
    await this.write('project', this.person.newProjectName(), { key: 'Control+Enter' });
    await this.person.newProjectName().waitFor({ state: 'detached' });
  }

  private async noteTask() {
    await this.openProject();
    await this.person.goHome();
    if (!(await this.person.taskNote().isVisible())) await this.person.openTask(TASK);
    await this.write("task's note", this.person.taskNote());
  }

  private async describe() {
    await this.openProject();
    await this.person.openProjectPage(PROJECT);
    await this.write('description', this.person.description());
  }

  private async instruct() {
    await this.openProject();
    await this.person.openSettings('Instructions');
    const isForProject = this.dice.hits(0.5);
    if (isForProject) await this.person.chooseSetting('Scope', PROJECT);
    await this.write(isForProject ? "project's instructions" : 'instructions', this.person.instructions());
    await this.person.leaveSettings();
  }

  private async setConditions() {
    await this.openThread([QUIET_THREAD]);
    if (!(await this.person.goalConditions().isVisible())) await this.person.editGoal();
    await this.write('goal', this.person.goalConditions());
    await this.person.saveGoal();
  }

  private async comment() {
    await this.openThread([QUIET_THREAD]);
    await this.person.commentOnAnswer();
    await this.write('comment', this.person.comment(), { key: 'Enter' });
  }
}
