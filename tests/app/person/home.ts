import type { Locator } from 'playwright';
import { WithWork } from './work';

/** Home: the briefing and its tasks. */
export class WithHome extends WithWork {
  async askForBriefing() {
    await this.button('Regenerate briefing').click();
    await this.button('Regenerating…').waitFor();
  }

  /** The button that asks for a briefing. It shows while none is being written. */
  briefingAtRest(): Locator {
    return this.button('Regenerate briefing');
  }

  newTask(): Locator {
    return this.field('Add task');
  }

  async addTask(text: string) {
    await this.newTask().fill(text);
    await this.page.keyboard.press('Enter');
    await this.task(text).waitFor();
  }

  /** The tasks that are still to be done. */
  tasks(): Locator {
    return this.page.getByRole('list', { name: 'Tasks' }).getByRole('listitem');
  }

  private task(text: string): Locator {
    return this.tasks().filter({ hasText: text });
  }

  async completeTask(text: string) {
    await this.press(this.task(text).getByRole('checkbox', { name: 'Complete' }));
    await this.task(text).waitFor({ state: 'detached' });
  }

  async openTask(text: string) {
    await this.task(text).click({ position: { x: 60, y: 16 } });
    await this.openedTask().filter({ hasText: text }).waitFor();
  }

  private openedTask(): Locator {
    return this.tasks().filter({ has: this.page.getByRole('button', { expanded: true }) });
  }

  taskNote(): Locator {
    return this.openedTask().getByRole('textbox', { name: 'Note' });
  }

  async startTask() {
    await this.openedTask().getByRole('button', { name: 'Start thread' }).click();
  }
}
