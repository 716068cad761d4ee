import type { Locator } from 'playwright';
import { WithPlugins } from './plugins';

/** Settings. */
export class WithSettings extends WithPlugins {
  async openSettings(page: string) {
    const pages = this.page.getByRole('navigation', { name: 'Settings' });
    if (!(await pages.isVisible())) await this.button('Settings').first().click();
    await pages.getByRole('button', { name: page }).click();
    await this.settings(page).waitFor();
  }

  private settings(page: string): Locator {
    return this.page.getByRole('region', { name: page, exact: true });
  }

  /** Returns the values of all switches and menus on a page of the settings. */
  async choices(page: string): Promise<Record<string, string>> {
    await this.openSettings(page);
    const controls = this.settings(page).locator('[role=switch], [aria-expanded][aria-labelledby]');
    await controls.first().waitFor();
    return controls.evaluateAll((all) =>
      Object.fromEntries(all.map((control) => [control.ariaLabel, control.ariaChecked ?? control.textContent])),
    );
  }

  /** Flips each switch of the page by keys, since a notice may cover it. */
  async flipSwitches(page: string) {
    await this.openSettings(page);
    const switches = this.settings(page).getByRole('switch');
    await switches.first().waitFor();
    for (const one of await switches.all()) await one.press('Space');
  }

  async chooseSetting(menu: string, option: string) {
    await this.page.getByRole('button', { name: menu }).click();
    await this.page.getByRole('region', { name: 'Menu' }).getByRole('button', { name: option }).first().click();
  }

  /** Returns the usage that each bar of the chart stands for, in percent. */
  usage(): Promise<string[]> {
    return this.page
      .getByRole('toolbar', { name: 'Usage' })
      .getByRole('button')
      .evaluateAll((bars) => bars.map((bar) => String(bar.ariaLabel?.match(/[\d.]+(?=%$)/))));
  }

  async goBackInUsage() {
    await this.button('Previous period').click();
  }

  /** The field for what the agent is told in every chat. */
  instructions(): Locator {
    return this.field('Instructions');
  }

  /** Restores a thread, which may be far back in the archive. */
  async restoreThread(title: string) {
    await this.openSettings('Archived');
    await this.page.getByPlaceholder('Search threads...').fill(title);
    const row = this.page.getByRole('row', { name: title, exact: true });
    const more = this.button('Load more');
    const next = row.or(more).first();
    for (await next.waitFor(); !(await row.isVisible()); await next.waitFor()) {
      await more.click({ timeout: 2000 }).catch(() => {}); // it goes when the last page comes
    }
    await row.hover();
    await this.press(row.getByRole('button', { name: 'Restore thread' }));
    await row.waitFor({ state: 'detached' });
  }

  async visitSettings(act = async () => {}) {
    await this.button('Settings').first().click();
    await act();
    await this.leaveSettings();
  }

  isInSettings(): Promise<boolean> {
    return this.button('Back to app').first().isVisible();
  }

  async leaveSettings() {
    await this.button('Back to app').first().click();
  }

  async wantSystemNotifications() {
    await this.visitSettings(() => this.page.getByLabel('System notifications').check());
  }

  async setAutoSave(isOn: boolean) {
    await this.visitSettings(() => this.page.getByLabel('Auto-save files').setChecked(isOn));
  }
}
