import type { Locator } from 'playwright';
import { WithPrompts } from './prompts';

/** What the agent has going, in the panel's home. */
export class WithWork extends WithPrompts {
  /** Shows the list of commands and subagents, or that of timers and automations. */
  async showWork(list: 'jobs' | 'automations') {
    await this.page.getByRole('button', { name: `open ${list}` }).click();
  }

  /** The card of a job, timer or automation, by its command, task or title. */
  work(name: string | RegExp): Locator {
    return this.sidePanel().getByRole('button', { name }).filter({ visible: true });
  }

  async openWork(name: string | RegExp) {
    await this.press(this.work(name));
  }

  async stopWork(name: string | RegExp) {
    const card = this.work(name).locator('..');
    await card.waitFor();
    await this.settle();
    await card.getByRole('button', { name: /^(Stop|Cancel) / }).click();
  }

  /** Folds the lists, so that only the folder above them shows. */
  async foldWork() {
    await this.button('Hide artifacts').click();
    await this.foldedWork().waitFor();
  }

  foldedWork(): Locator {
    return this.button('Show artifacts');
  }

  /** Opens one of the workspace's links from the panel's home. */
  async openLinked(name: string | RegExp) {
    await this.switchPanelTab('Overview');
    await this.sidePanel()
      .getByRole('tab', { name: /^Links/ })
      .click();
    await this.press(this.sidePanel().getByRole('button', { name }));
  }

  /** The terminal with a command's output. */
  terminal(): Locator {
    return this.sidePanel().locator('.xterm-screen').filter({ visible: true });
  }

  /** Selects all lines that the terminal still has, and copies them. */
  async copyTerminal(): Promise<string> {
    const { keyboard } = this.page;
    const { width = 0, height = 0 } = (await this.terminal().boundingBox()) ?? {};
    const start = { x: 1, y: 8 };
    const end = { x: width - 30, y: height - 4 };
    await this.terminal().click({ position: start });
    await keyboard.press('Home');
    await this.terminal().click({ position: start });
    await keyboard.press('End');
    await this.terminal().click({ position: end, modifiers: ['Shift'] });
    const copied = await this.page.evaluateHandle(() => {
      const text = new Promise<string>((resolve) => {
        const read = ({ clipboardData }: ClipboardEvent) => resolve(String(clipboardData?.getData('text/plain')));
        document.addEventListener('copy', read, { once: true });
      });
      return { text };
    });
    await keyboard.press('Control+c');
    return copied.evaluate(({ text }) => text);
  }
}
