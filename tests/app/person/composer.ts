import { setTimeout as wait } from 'node:timers/promises';
import type { Locator } from 'playwright';
import { WithTranscript } from './transcript';

/** How long a person speaks: longer than a microphone takes to open. */
const SPEECH_MS = 1000;

/** How long a message may be looked at before it leaves. */
const LEAVING_MS = 5000;

/** Where people write to the agent: messages, their attachments and queue, and the goal. */
export class WithComposer extends WithTranscript {
  /**
   * Sends a message in the thread in view, or begins a thread with it. Who writes the next one sees this one leave, or an
   * error: a message that is refused may be back at once.
   */
  async say(text: string) {
    await this.message().fill(text);
    await this.send();
    const isThere = () =>
      this.message().evaluateAll((fields, text) => fields.some((one) => 'value' in one && one.value === text), text);
    const isRefused = async () => (await this.page.getByRole('alert').count()) > 0;
    for (const end = Date.now() + LEAVING_MS; (await isThere()) && Date.now() < end && !(await isRefused()); ) {
      await wait(20);
    }
  }

  /** The field for the next message. */
  message(): Locator {
    return this.field('Message');
  }

  /** The button's label depends on the agent: while it works, messages join the queue. */
  private sendButton(): Locator {
    return this.button('Send').or(this.button('Queue'));
  }

  async send() {
    await this.pressWhenSeen(this.sendButton());
  }

  async canSend(): Promise<boolean> {
    return (await this.sendButton().and(this.page.locator(':enabled')).count()) > 0;
  }

  /** Dictates: holds Space, speaks for a moment or does `act` instead, and lets go. */
  async dictate(act = () => wait(SPEECH_MS)) {
    const { keyboard } = this.page;
    await this.message().focus();
    await keyboard.down('Space');
    await this.page.getByText('Listening').waitFor();
    await act();
    await keyboard.up('Space');
  }

  /** The dialog that asks about a message with a possible secret. */
  secretWarning(): Locator {
    return this.page.getByRole('dialog', { name: 'Send this?' });
  }

  async sendAnyway() {
    await this.button('Send anyway').click();
  }

  /** Attaches files of this machine to the message. */
  async attach(...files: string[]) {
    const plain = this.button('Attach files');
    const menu = this.button('Add'); // shows where there is more to add than files
    await this.chooseFiles(files, async () => {
      await this.press(plain.or(menu));
      if (await menu.isVisible()) await this.press(plain);
    });
  }

  /** Chooses files in the dialog that `open` opens. */
  async chooseFiles(files: string[], open: () => Promise<unknown>) {
    const session = await this.page.context().newCDPSession(this.page);
    const asked = new Promise<{ backendNodeId?: number }>((found) => session.once('Page.fileChooserOpened', found));
    await session.send('Page.enable');
    await session.send('Page.setInterceptFileChooserDialog', { enabled: true });
    await open();
    // Files that Playwright chooses itself have no path on this machine.
    await session.send('DOM.setFileInputFiles', { backendNodeId: (await asked).backendNodeId, files });
    await session.detach();
  }

  /** Drops files of this machine on the message. */
  async drop(...files: string[]) {
    const box = await this.message().boundingBox();
    if (!box) throw new Error('There is no message in view.');
    const session = await this.page.context().newCDPSession(this.page);
    const data = { items: [], files, dragOperationsMask: 1 };
    for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
      await session.send('Input.dispatchDragEvent', { type, x: box.x + 20, y: box.y + 10, data });
    }
    await session.detach();
  }

  /** The attachments of the message that is being written. */
  attachments(): Locator {
    return this.page.getByRole('list', { name: 'Attachments' }).getByRole('listitem');
  }

  async removeAttachment(name: string) {
    await this.button(`Remove ${name}`).click();
  }

  /** Stops the agent. */
  async stop() {
    await this.press(this.button('Stop'));
  }

  /** Asks the agent to go on at another device. */
  async continueOn(device: string) {
    await this.pressWhenSeen(this.button(`Continue on ${device}`));
  }

  /** The queue of messages that wait for the agent. */
  queue(): Locator {
    return this.page.getByRole('list', { name: 'Queue' });
  }

  /** Queues a message while the agent is busy. */
  async queueUp(text: string) {
    await this.say(text);
    await this.queue().getByText(text, { exact: true }).waitFor();
  }

  /** Edits a queued message. The text tells which, if there are several. */
  async editQueuedMessage(text = '') {
    const row = this.queue().getByRole('listitem').filter({ hasText: text });
    await this.press(row.getByRole('button', { name: 'Edit' }));
    await this.editedMessage().waitFor();
  }

  async removeQueuedMessage(text: string) {
    const row = this.queue().getByRole('listitem').filter({ hasText: text });
    await this.press(row.getByRole('button', { name: 'Remove' }));
    await row.waitFor({ state: 'detached' });
  }

  /** The queued message that is being edited. */
  editedMessage(): Locator {
    return this.field('Queued message');
  }

  /** Steers the agent with the first message of the queue, in the middle of its turn. */
  async steer() {
    await this.press(this.queue().getByRole('button', { name: 'Steer' }).first());
  }

  async saveEdit() {
    await this.press(this.button('Save'));
  }

  async cancelEdit() {
    await this.editedMessage().press('Escape');
  }

  /** Opens the goal's form. */
  async editGoal() {
    await this.button('Edit goal').click();
  }

  /** What is true once the goal is reached. */
  goalConditions(): Locator {
    return this.field('Success conditions');
  }

  async saveGoal() {
    await this.page.getByRole('region', { name: 'Goal' }).getByRole('button', { name: 'Save' }).click();
  }
}
