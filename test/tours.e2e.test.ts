import { expect, test } from 'vitest';
import { type Device, signedIn } from './app';

const begin = ({ page }: Device, tour: string) =>
  page.evaluate((id) => (globalThis as unknown as { quilldexTour(id: string): void }).quilldexTour(id), tour);
/** Bubbles, clips, dots, and all that dims or locks the screen. */
const remains =
  '[role=tooltip], [aria-modal=true], [data-testid=orblet], [data-testid$=overlay], [data-testid=orblet-catcher]';

/** The notice that tasks are new. */
const onlyOnce = 'Got it';
/** The buttons that lead through each tour, and whether it leaves the person to try the thing. */
const tours: [tour: string, buttons: string[], isTried: boolean][] = [
  ['editor', ['Next', 'Next', 'Next', 'Next', 'Next', 'Next', 'Tap here when you’re done editing'], false],
  ['camera', ['Next', 'Try it'], true],
  ['attachment', ['Tap here to attach a file to your note'], true],
  ['tasks-personalization', [onlyOnce, 'Show me', 'Try it'], true],
  ['tags', ['Show me', 'Try it'], true],
  ['notebooks', ['Show me', 'Try it'], true],
  ['snarfer', ['Done'], false],
];

test('tours lead to their end, and can be left halfway', async () => {
  const { device } = await signedIn();
  const { page, newNoteButton } = device;
  const button = (name: string) => page.getByRole('button', { name, exact: true }).last();
  const stepBack = () => page.evaluate(() => history.back());
  /** Each screen that a tour has opened is left by a step back, and nothing lies over the list. */
  const goHome = async (tour: string) => {
    await expect.poll(() => page.locator(remains).count(), { message: tour, timeout: 10_000 }).toBe(0);
    while (!(await newNoteButton.isVisible())) {
      await stepBack();
      await newNoteButton.waitFor({ timeout: 1000 }).catch(() => {});
    }
    await newNoteButton.click({ trial: true });
  };
  for (const [tour, names, isTried] of tours) {
    if (names.length > 1) {
      await begin(device, tour);
      await button(names[0]!).click();
      await button(names[1]!).waitFor();
      await stepBack();
      await goHome(tour);
    }
    await begin(device, tour);
    for (const name of names) if (name !== onlyOnce) await button(name).click();
    if (isTried) {
      await page.getByTestId('orblet').waitFor();
      await stepBack();
    }
    await goHome(tour);
  }
});
