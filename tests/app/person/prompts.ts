import type { Locator } from 'playwright';
import { WithComposer } from './composer';
import type { Patience } from './hands';

/** What the agent asks, and other people's agents in the inbox. */
export class WithPrompts extends WithComposer {
  prompt(): Locator {
    return this.page.getByRole('region', { name: 'Prompt' });
  }

  /** The prompt in which the agent asks whether it may use a tool. */
  approval(): Locator {
    return this.prompt().filter({ has: this.page.getByRole('button', { name: /^Allow/ }) });
  }

  async allow(patience?: Patience) {
    await this.pressWhenSeen(this.prompt().getByRole('button', { name: /^Allow/ }), patience);
  }

  async deny() {
    await this.pressWhenSeen(this.prompt().getByRole('button', { name: /^Deny/ }));
  }

  /** Takes back a question to another person. */
  async withdraw() {
    await this.pressWhenSeen(this.prompt().getByRole('button', { name: 'Withdraw' }));
  }

  /** Answers the question in view with one of its options, which leads to the next question. */
  async choose(option: string, patience?: Patience) {
    await this.pressWhenSeen(this.option(option), patience);
  }

  chosen(option: string): Locator {
    return this.option(option).and(this.page.locator('[aria-current=true]'));
  }

  /** An answer that the question in view offers. */
  option(label: string): Locator {
    return this.prompt()
      .getByRole('button')
      .filter({ has: this.page.getByText(label, { exact: true }) });
  }

  answer(): Locator {
    return this.field('Answer');
  }

  async previousQuestion() {
    await this.button('Previous question').click();
  }

  async sendAnswer() {
    await this.pressWhenSeen(this.prompt().getByRole('button', { name: 'Send', exact: true }));
  }

  /** Connects a service that the agent needs. The browser then asks to sign in. */
  async connectService() {
    await this.pressWhenSeen(this.prompt().getByRole('button', { name: /^Connect / }));
  }

  async openInbox() {
    await this.page.getByRole('button', { name: /^Inbox/ }).click();
  }

  question(text: string): Locator {
    return this.page.getByRole('main').getByText(text, { exact: true });
  }

  async openQuestion(text: string) {
    await this.press(this.question(text));
  }

  /** Lets the person's own agent answer the open question. */
  async handOver() {
    await this.pressWhenSeen(this.button('Ask my vorn to answer'));
  }
}
