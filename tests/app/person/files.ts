import type { Locator } from 'playwright';
import { WithNotices } from './notices';

/** Files of the person's devices, in the panel beside a thread. */
export class WithFiles extends WithNotices {
  /** A file or folder in the panel's tree. */
  entry(name: string): Locator {
    return this.sidePanel().getByRole('treeitem', { name, exact: true });
  }

  /** Opens a folder itself, not only its row in the tree. */
  async openFolder(name: string) {
    await this.entry(name).dblclick();
    await this.panelTab(name).waitFor();
  }

  emptyFolder(): Locator {
    return this.sidePanel().getByText('Empty folder.');
  }

  offlineDevice(): Locator {
    return this.sidePanel().getByText(/is offline/);
  }

  async switchDevice(name: string) {
    await this.button('Switch device').click();
    await this.button(name).click();
  }

  /** The field in which the path on show can be changed. */
  path(): Locator {
    return this.field('Go to path');
  }

  /** The entry that Enter would open while a path is being typed. */
  proposal(name: string): Locator {
    return this.page.getByRole('option', { name, selected: true });
  }

  /** Pastes a path, and goes there. */
  async goTo(path: string) {
    await this.path().focus();
    await this.paste(path);
    await this.page.keyboard.press('Enter');
  }

  async openFile(name: string) {
    await this.entry(name).click();
    await this.panelTab(name).waitFor();
    await this.fileText().waitFor();
  }

  /** Opens a file in a tab of its own, beside the folder's. */
  async openInNewTab(name: string) {
    await this.entry(name).click({ button: 'right' });
    await this.button('Open in new tab').click();
    await this.switchPanelTab(name);
    await this.fileText().waitFor();
  }

  /** The picture of the file in view. */
  filePicture(): Locator {
    return this.sidePanel().locator('img').filter({ visible: true });
  }

  /** The text area of the file in view. */
  fileText(): Locator {
    return this.sidePanel().locator('textarea').filter({ visible: true });
  }

  /** Reads the file or folder in view again. */
  async refresh() {
    await this.button('Reload from disk').or(this.button('Refresh')).click();
  }

  /** Begins a new file beside the given one, with the caret in its text. */
  async newFileBeside(entry: string, name: string) {
    await this.entry(entry).click({ button: 'right' });
    await this.button('New file').click();
    await this.field('File name').fill(name);
    await this.fileText().click();
  }

  async renameEntry(name: string, newName: string) {
    await this.entry(name).click({ button: 'right' });
    await this.button('Rename').click();
    await this.field('Rename').fill(newName);
    await this.page.keyboard.press('Enter');
    await this.field('Rename').waitFor({ state: 'detached' });
    await this.entry(newName).waitFor();
  }

  /** The tab of the file in view, if its text isn't saved. */
  unsaved(): Locator {
    return this.sidePanel().getByRole('tab', { selected: true, description: 'Not saved' });
  }

  /** The sign that others have written in the same places as the person. */
  changedByOthers(): Locator {
    return this.sidePanel().getByRole('img', { name: 'Conflict detected' });
  }

  async saveFile() {
    await this.page.keyboard.press('Control+s');
  }
}
