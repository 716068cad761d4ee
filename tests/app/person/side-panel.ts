import type { Locator } from 'playwright';
import { WithThreads } from './threads';

/** The panel beside a thread, and its tabs. */
export class WithSidePanel extends WithThreads {
  sidePanel(): Locator {
    return this.page.getByRole('complementary', { name: 'Side panel' });
  }

  async showSidePanel() {
    await this.button('Show panel').or(this.button('Hide panel')).waitFor();
    if (await this.button('Show panel').isVisible()) await this.button('Show panel').click();
  }

  /** Expands the side panel over the thread, which is then out of view. */
  async expandSidePanel() {
    await this.button('Show panel').click();
    await this.button('Expand panel').click();
  }

  async closeSidePanel() {
    await this.button('Hide panel').click();
  }

  panelTabs(): Promise<string[]> {
    return this.sidePanel().getByRole('tablist', { name: 'Panel tabs' }).getByRole('tab').allInnerTexts();
  }

  panelTab(title: string | RegExp): Locator {
    return this.sidePanel().getByRole('tab', { name: title, exact: true, selected: true });
  }

  async switchPanelTab(title: string | RegExp) {
    await this.sidePanel().getByRole('tab', { name: title, exact: true }).click();
    await this.panelTab(title).waitFor();
  }
}
