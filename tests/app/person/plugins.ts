import type { Locator } from 'playwright';
import { WithProjectPage } from './project-page';

/** Plug-ins: services, and servers of the person's own. */
export class WithPlugins extends WithProjectPage {
  async openPlugins() {
    await this.button('Plugins').click();
    await this.plugin('Linear').waitFor();
  }

  plugin(name: string): Locator {
    return this.page
      .getByRole('region', { name: 'Plugins' })
      .getByRole('button')
      .filter({ has: this.page.getByText(name, { exact: true }) });
  }

  async openPlugin(name: string) {
    await this.plugin(name).click();
    await this.openedPlugin().waitFor();
  }

  private openedPlugin(): Locator {
    return this.page.getByRole('dialog').filter({ has: this.page.getByRole('heading', { level: 2 }) });
  }

  /** Returns the status of the open plug-in, like "Connected — 5 tools". */
  connection(): Promise<string> {
    return this.openedPlugin().getByRole('status').innerText();
  }

  /** A button of the open plug-in, like "Connect", "Reconnect" or "Cancel", as long as it can be clicked. */
  pluginAction(name: string): Locator {
    return this.openedPlugin()
      .getByRole('button', { name, exact: true })
      .and(this.page.locator(':not([aria-disabled])'));
  }

  async closePlugin() {
    await this.page.keyboard.press('Escape');
    await this.openedPlugin().waitFor({ state: 'detached' });
  }

  /** Adds a server with an API key. */
  async addServer(name: string, url: string, key: string) {
    await this.button('Add server').or(this.plugin('New server')).click();
    await this.field('Name').fill(name);
    await this.field('URL').fill(url);
    await this.button('API key').click();
    await this.page.getByLabel('API key', { exact: true }).and(this.page.locator('input')).fill(key);
    await this.page.keyboard.press('Control+Enter');
  }
}
