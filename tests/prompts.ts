import type { Desktop } from '@dev/desktop/driver';
import type { Locator, Page } from 'playwright-core';

/**
 * Waits for the app's own message box with this title, until it takes answers; the one before it may only just
 * be closing.
 */
export function waitForPrompt(app: Desktop, title: string | RegExp): Promise<Page> {
  return app.waitFor(`the prompt "${title}"`, async () => {
    const isShown = (await app.window('app-prompt'))?.visible;
    const prompt = isShown ? await app.page('app-prompt') : undefined;
    const heading = prompt?.locator('[data-takes-answers]').getByRole('heading', { name: title });
    return (await heading?.isVisible().catch(() => false)) && prompt;
  });
}

/** Presses a button of the message box, and waits for its end. */
export async function answerPrompt(
  app: Desktop,
  title: string | RegExp,
  button: string,
): Promise<void> {
  const prompt = await waitForPrompt(app, title);
  await app.click('app-prompt', prompt.getByRole('button', { name: button }));
  await app.waitFor('the end of the question', () => Promise.resolve(prompt.isClosed()));
}

/** A button of the question or message that a page shows over itself, once that takes answers. */
export const alertButton = (page: Page, name: string): Locator =>
  page.locator('[role="alertdialog"][data-takes-answers]').getByRole('button', { name });
