import type { Desktop } from '@dev/desktop/driver';
import { createSignedInHome, type SignedInHome } from '@dev/profile/signed-in-home';
import { ACME, startTestSite, type TestSite } from '@dev/site/testing';
import type { Locator, Page } from 'playwright-core';

const WINDOW = 'quick-add-task-window';

/** The app on a site, and the form that its shortcut opens. */
export class QuickAddScene {
  #form: Page | undefined;

  private constructor(
    readonly site: TestSite,
    readonly home: SignedInHome,
    public app: Desktop,
  ) {}

  static async open(): Promise<QuickAddScene> {
    const site = await startTestSite();
    const home = await createSignedInHome(site);
    const { app } = await home.launch();
    return new QuickAddScene(site, home, app);
  }

  async close(): Promise<void> {
    await this.home.remove();
    await this.site.stop();
  }

  get form(): Page {
    if (!this.#form) throw new Error('The form is not open');
    return this.#form;
  }

  get name(): Locator {
    return this.form.getByLabel('Task name');
  }

  button(name: string): Locator {
    return this.form.getByRole('button', { name });
  }

  tab(name: string): Locator {
    return this.form.getByRole('tab', { name });
  }

  async openForm(): Promise<void> {
    await this.app.pressShortcut('CommandOrControl+Alt+T');
    await this.findForm();
  }

  /** Opened by another window. */
  async findForm(): Promise<void> {
    this.#form = await this.app.waitForWindow(WINDOW);
    await this.name.waitFor();
  }

  /** Lets go of a form that a test has left, and waits for the end of any. */
  async closeForm(): Promise<void> {
    await this.site.control.clearFaults();
    await this.app.waitFor('the end of the form', async () => {
      if (!(await this.app.window(WINDOW))) return true;
      const answers = this.form.getByRole('button', {
        name: /^(OK|Discard|Close anyway|Close|Cancel)$/,
      });
      // Past whatever lies over it. The form can be gone by now.
      await answers
        .last()
        .dispatchEvent('click', {}, { timeout: 500 })
        .catch(() => undefined);
      return false;
    });
  }

  formCloses(): Promise<boolean> {
    return this.app.waitFor('the end of the form', async () => !(await this.app.window(WINDOW)));
  }

  async press(...keys: string[]): Promise<void> {
    for (const key of keys) await this.app.press(WINDOW, key);
  }

  async dropFile(path: string): Promise<void> {
    await this.app.dropFiles(WINDOW, this.name, [path]);
  }

  /** A task for the first project, which the window remembers from then on. */
  async chooseProject(): Promise<void> {
    await this.form.getByLabel('Project task').check();
    const project = this.form.locator('#projectSelect:enabled');
    await project.waitFor();
    if ((await project.textContent())?.includes('Website')) return;
    await project.click();
    await this.form.getByRole('option', { name: 'Acme Website Refresh' }).click();
    await this.form.locator('#tasklistSelect', { hasText: 'Discovery' }).waitFor();
  }

  /** What the site has, in the order of the names. */
  async tasksNamed(...names: string[]) {
    const tasks = await this.site.control.records(ACME, 'tasks');
    return names.flatMap((name) => tasks.filter((task) => task.name === name));
  }
}
