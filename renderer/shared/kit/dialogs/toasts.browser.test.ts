import { useGallery } from '@dev/gallery/testing';
import { expect, it } from 'vitest';

const { openStory } = useGallery();

it('leaves a press to the button that a message is sliding over', async () => {
  const page = await openStory('Toasts');
  const dismiss = page.getByRole('button', { name: 'Dismiss notification' });
  await dismiss.evaluateAll((buttons) => buttons.forEach((one) => (one as HTMLElement).click()));
  await expect.poll(() => dismiss.count()).toBe(0);
  await page.addStyleTag({ content: '.toast { transition-duration: 60s !important }' });
  const button = page.getByRole('button', { name: 'Show for 5 s' });
  await button.evaluate((element) => {
    Object.assign(element.style, { position: 'fixed', right: '40px', bottom: '20px' });
  });
  const message = page.getByText('Gone in five seconds');

  await button.click();
  const { x = 0, y = 0, width = 0 } = (await button.boundingBox()) ?? {};
  await message.waitFor();
  // It stands still on its way, however long the press takes to come.
  const stopSlides = () =>
    page.evaluate(() => {
      const slides = document.getAnimations();
      for (const slide of slides) {
        slide.pause();
        slide.currentTime = 45_000;
      }
      return slides.length;
    });
  await expect.poll(stopSlides).toBeGreaterThan(0);
  expect((await message.boundingBox())?.x).toBeLessThan(x);
  await page.mouse.click(x + width / 2, y + 10);
  await expect.poll(() => message.count()).toBe(2);
});
