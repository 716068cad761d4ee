import type { Locator, Page } from 'playwright';

/**
 * What a person does in the window, and where they look. Tests and scripts say it in these words: where things stand on
 * the screen is known here alone.
 */
export class Person {
  /** The window's page is another one once it has crashed. */
  constructor(private readonly window: { readonly page: Page }) {}

  get page(): Page {
    return this.window.page;
  }

  button(name: string): Locator {
    return this.page.getByRole('button', { name, exact: true });
  }

  // Places in the window.

  transcript(): Locator {
    return this.page.getByRole('log', { name: 'Transcript' });
  }

  /** What the agent is doing, or how its work has ended: "completed" for example. */
  activity(text: string): Locator {
    return this.page.getByRole('status', { name: 'Activity' }).getByText(text);
  }

  queue(): Locator {
    return this.page.getByRole('list', { name: 'Queue' });
  }

  /** What the agent asks. */
  prompt(): Locator {
    return this.page.getByRole('region', { name: 'Prompt' });
  }

  // Threads.

  async newThread() {
    await this.button('New thread').click();
  }

  async openThread(title: string) {
    await this.page.getByRole('list', { name: 'Threads' }).getByText(title, { exact: true }).click();
    await this.page.getByRole('tab', { name: title, exact: true, selected: true }).waitFor();
  }

  /** Sends a message in the thread in view, or begins one with it. */
  async say(text: string) {
    await this.page.getByRole('textbox', { name: 'Message' }).fill(text);
    await this.button('Send').click();
  }

  async allow() {
    await this.button('Allow').click();
  }

  async signOut() {
    await this.button('Sign out').click();
  }
}
