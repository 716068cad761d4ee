import type { Locator } from 'playwright';
import { WithSettings } from './settings';

/** What the application tells, and is told. */
export class WithNotices extends WithSettings {
  errors(): Locator {
    return this.page.getByRole('alert');
  }

  /** Shows while the gateway, or the thread in view, can't be reached. */
  lostConnection(): Locator {
    return this.page.getByText(/^Reconnecting|, not connected$/);
  }

  async dismissError() {
    const error = this.errors().filter({ has: this.button('Dismiss') });
    const dismiss = error.getByRole('button', { name: 'Dismiss' });
    await dismiss.click({ timeout: 10_000 }).catch(() => {}); // on a busy machine, it may go by itself before
    await error.waitFor({ state: 'hidden' });
  }

  async beginReport(text: string) {
    const { keyboard } = this.page;
    // Opens the menu. Both events go out at once, so that a busy page sees no long press.
    await Promise.all([keyboard.down('Alt'), keyboard.up('Alt')]);
    for (const key of ['h', 'r', 'Enter']) await keyboard.press(key);
    await this.field('What happened? What were you doing?').fill(text);
  }

  async closeReport() {
    await this.button('Cancel').click();
  }

  /** Closes the form by a click beside it, which keeps what was written. */
  async leaveReport() {
    await this.settle();
    await this.page.mouse.click(5, 300);
    await this.button('Cancel').waitFor({ state: 'hidden' });
  }

  /** Sends a report, and returns its number. */
  async reportIssue(text: string): Promise<string> {
    await this.beginReport(text);
    await this.button('Send report').click();
    const told = this.page.getByRole('status').filter({ hasText: 'Bug report sent' });
    return await told.getByText(/^BUG-/).innerText();
  }

  async installUpdate(version: string) {
    await this.page.getByText(`Restart to install ${version}`).waitFor();
    await this.button('Restart now')
      .click()
      .catch((error) => {
        if (!String(error).includes('has been closed')) throw error; // the window may go before the click has ended
      });
  }
}
