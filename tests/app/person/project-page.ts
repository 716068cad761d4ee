import type { Locator } from 'playwright';
import { WithHome } from './home';

/** The page of a project. */
export class WithProjectPage extends WithHome {
  async openProjectPage(name: string) {
    await this.openProject(name);
    await this.openProjectMenu();
    await this.button('Project settings').click();
    await this.field('Project name').waitFor();
  }

  description(): Locator {
    return this.field('Description');
  }

  /** Opens the dialog for a new project, with the caret in its name. */
  async beginProject() {
    await this.openProjectMenu();
    await this.button('New project').click();
  }

  newProjectName(): Locator {
    return this.page.getByRole('dialog', { name: 'New project' }).getByRole('textbox', { name: 'Project name' });
  }

  /** A thread in the list on the project's page. */
  listedThread(title: string): Locator {
    return this.page.getByRole('grid', { name: 'Threads' }).getByRole('row', { name: title, exact: true });
  }

  async tick(title: string) {
    await this.listedThread(title).hover();
    await this.press(this.listedThread(title).getByRole('checkbox'));
  }

  private selectionActions(): Locator {
    return this.page.getByRole('toolbar', { name: 'Selection actions' });
  }

  /** Deletes the ticked threads. The window asks first. */
  async deleteTicked() {
    await this.selectionActions().getByRole('button', { name: 'Actions' }).click();
    await this.page.getByRole('button', { name: /^Delete/ }).click();
  }

  /** The question before something is deleted. */
  deleteQuestion(): Locator {
    return this.page.getByRole('dialog', { name: /^Delete/ });
  }

  async confirmDelete() {
    await this.deleteQuestion().getByRole('button', { name: 'Delete' }).click();
    await this.deleteQuestion().waitFor({ state: 'detached' });
  }
}
