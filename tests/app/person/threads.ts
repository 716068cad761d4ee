import type { Locator } from 'playwright';
import { WithNavigation } from './navigation';

/** The threads in the sidebar. */
export class WithThreads extends WithNavigation {
  /** The list of the project's threads in the sidebar. It is there once the person is signed in. */
  threads(): Locator {
    return this.page.getByRole('navigation', { name: 'Sidebar' });
  }

  /** Title and state of each thread of the project: "Waits for you", "Unread", or "" for one at rest. */
  async threadRows(): Promise<{ title: string; state: string }[]> {
    await this.showAllThreads();
    return this.threads()
      .getByRole('listitem')
      .getByRole('button')
      .evaluateAll((rows) =>
        rows.flatMap((row) => {
          const [, title] = row.children;
          return title ? { title: String(title.textContent), state: row.ariaDescription ?? '' } : [];
        }),
      );
  }

  async threadTitles(): Promise<string[]> {
    return (await this.threadRows()).map(({ title }) => title);
  }

  /** The list begins with the latest threads only. */
  private async showAllThreads() {
    const more = this.threads().getByRole('button', { name: 'More' });
    // The button goes with the last thread that it stands for. A click that waits for the button could then wait for ever.
    while (await more.isVisible()) await more.evaluateAll(([button]) => (button as HTMLElement | undefined)?.click());
  }

  async newThread() {
    await this.button('New thread').click();
  }

  /** Opens a thread of the current project, unless another project is named. */
  async openThread(title: string, project?: string) {
    if (project) await this.openProject(project);
    const row = this.threads().getByText(title, { exact: true });
    await row
      .or(this.threads().getByRole('button', { name: 'More' }))
      .first()
      .waitFor();
    if (!(await row.isVisible())) await this.showAllThreads();
    await row.click();
    await this.tabInView(title).waitFor();
  }

  /** Archives a thread, with the others of its workspace. */
  async archiveThread(title: string) {
    await this.threads().getByText(title, { exact: true }).click({ button: 'right' });
    await this.page.getByRole('region', { name: 'Menu' }).getByRole('button', { name: 'Archive' }).click();
    await this.threads().getByText(title, { exact: true }).waitFor({ state: 'detached' });
  }
}
