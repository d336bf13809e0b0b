/*
 * Leads through the app's guided tours, which a function on the page's global object starts by
 * name. The first test follows each tour in `tours` to its last button and, where the table says
 * so, first leaves it after one step; `goHome` then brings the app back to where the next tour can
 * begin. The second types while the `editor` tour lies over a note and checks that the text stays
 * as it was.
 */
import { expect, test } from 'vitest';
import { type Device, signedIn } from './app';

const begin = ({ page }: Device, tour: string) =>
  page.evaluate((id) => (globalThis as unknown as { quilldexTour(id: string): void }).quilldexTour(id), tour);
/** Bubbles, clips, dots, and all that dims or locks the screen. */
const remains =
  '[role=tooltip], [aria-modal=true], [data-testid=orblet], [data-testid$=overlay], [data-testid=orblet-catcher]';

/** The buttons that lead through each tour, which leaves the person to try the thing; those of each kind are left halfway, too. */
const tours: [tour: string, buttons: string[], isLeft?: boolean][] = [
  ['editor', ['Next', 'Next', 'Next', 'Next', 'Next', 'Next', 'Tap here when you’re done editing'], true],
  ['camera', ['Next', 'Try it'], true],
  ['tasks-personalization', ['Got it', 'Show me', 'Try it']],
  ['tags', ['Show me', 'Try it'], true],
  ['notebooks', ['Show me', 'Try it'], true],
  ['snarfer', ['Done']],
];

test('tours lead to their end, and can be left halfway', async () => {
  const { device } = await signedIn();
  const { page, newNoteButton } = device;
  const button = (name: string) => page.getByRole('button', { name, exact: true }).last();
  const stepBack = () => page.evaluate(() => history.back());
  /** Nothing lies over it. */
  const freeButton = newNoteButton.and(page.locator(':not([inert] *)'));
  /** What a tour has opened is left by steps back. */
  const goHome = async (tour: string) => {
    await expect.poll(() => page.locator(remains).count(), { message: tour, timeout: 10_000 }).toBe(0);
    // One step back may not be enough, so a wait that runs out is no failure here but leads to the
    // next step.
    while (!(await freeButton.isVisible())) {
      await stepBack();
      await freeButton.waitFor({ timeout: 3000 }).catch(() => {});
    }
    // A trial click presses nothing, but fails if something still covers the button.
    await newNoteButton.click({ trial: true });
  };
  for (const [tour, names, isLeft] of tours) {
    if (isLeft) {
      await begin(device, tour);
      await button(names[0]!).click();
      // In `camera`, “Next” is pressed and “Try it” awaited, so the step back comes in the middle
      // of the tour.
      await button(names[1]!).waitFor();
      await stepBack();
      await goHome(tour);
    }
    await begin(device, tour);
    for (const name of names) await button(name).click();
    // These tours end with an `orblet` on the thing to try, which a step back must take away.
    if (names.at(-1) === 'Try it') {
      await page.getByTestId('orblet').waitFor();
      await stepBack();
    }
    await goHome(tour);
  }
});

test('while a tour lies over a note, keys press its buttons and write nothing', async () => {
  const { device } = await signedIn();
  const { page, note } = device;
  await begin(device, 'editor');
  const focused = () => page.evaluate(() => document.activeElement?.textContent);
  for (const title of ['', 'Add anything', 'Make it yours']) {
    const bubble = page.locator('[role=tooltip]', { hasText: title });
    // The first bubble is known by its button alone, as an empty title would match any bubble.
    if (title) await bubble.waitFor();
    else await page.getByRole('button', { name: 'Next', exact: true }).waitFor();
    await page.keyboard.type('x');
    // Three tabs at most: the focus must be on “Next” already or get there soon, without wandering
    // through the page.
    for (let tabs = 0; tabs < 3 && (await focused()) !== 'Next'; tabs++) await page.keyboard.press('Tab');
    expect(await focused()).toBe('Next');
    await page.keyboard.press('Enter');
  }
  expect(await note.locator('#qd-note').innerText()).not.toContain('x');
});
