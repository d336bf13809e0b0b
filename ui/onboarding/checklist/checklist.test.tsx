/*
 * Checks which cards each template yields, then walks one user through the whole checklist in a
 * browser. The second test runs against a fake data layer that counts how often each promotion was
 * shown, so finishing a tour is simulated by marking its promotion. Its steps build on each other
 * and can't be reordered.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { Navigator, NavigatorContext, RouteKeyContext } from '../../app/navigation/controller';
import { Flows, onFlowEvent } from '../../base/onboardingFlow';
import { testHost } from '../../base/testHost';
import { focusedPath } from '../../base/tree';
import { getNodeID, PromotionID, updatePromotionStatus } from '../../data';
import { testDataLayer } from '../../data/testDataLayer';
import { setHost } from '../../kit';
import { show } from '../../kit/testScreen';
import { TemplatePickers } from '../firstRun/choices';
import { Checklist } from './Checklist';
import { cardsFor } from './cards';

// The meeting note has five cards and merely loses the task; the other two have four, so the
// reminder stands in for it.
test.each([
  [TemplatePickers.MEETING_NOTE, 'editor task scan audio notebook', 'editor scan audio notebook'],
  [TemplatePickers.TIME_MANAGEMENT, 'editor task tag notebook', 'editor reminder tag notebook'],
  [TemplatePickers.NONE, 'editor task scan notebook', 'editor reminder scan notebook'],
])('the cards after the note "%s", with tasks and without', (template, withTasks, without) => {
  const { host } = testHost();
  const names = (isTasksOn: boolean) =>
    cardsFor(template, isTasksOn)
      .map(({ name }) => name.replace('card', ''))
      .join(' ');
  setHost(host);
  expect([names(true), names(false)]).toEqual([withTasks, without]);
  // Without a camera only the scan card goes. Time management never had one, so there the replace
  // changes nothing.
  setHost({ ...host, CameraView: null });
  expect(names(true)).toBe(withTasks.replace('scan ', ''));
});

/**
 * The fake server's memory: the mutation raises a count here, and the Promotion query reads it
 * back, with 0 for what was never shown.
 */
const shown = new Map<unknown, number>();
const layer = testDataLayer({
  Promotion: ({ id }) => ({ shownCount: shown.get(id) ?? 0 }),
  promotionMarkShown: ({ promotion }) => {
    shown.set(promotion, (shown.get(promotion) ?? 0) + 1);
    return { success: true };
  },
});
/**
 * Marks the promotions one after another, then pushes once, so several can count as finished
 * together.
 */
const finish = async (...promotions: PromotionID[]) => {
  for (const promotion of promotions) await updatePromotionStatus(promotion);
  await layer.push();
};
/**
 * The match is exact because a finished card's label begins with the same words and ends in ",
 * done".
 */
const card = (name: string) => page.getByRole('button', { name, exact: true });
const praise = page.getByText('Nice work!');

test('each card leads to its tour, is praised once when that is over, and at the end all give way', async () => {
  // The checklist stands on the navigator's focused route, since the carousel scrolls and
  // celebrates only while focused.
  const navigator = new Navigator({ Home: null } as never);
  let isDismissed = false;
  await show(
    <NavigatorContext.Provider value={navigator}>
      <RouteKeyContext.Provider value={focusedPath(navigator.state).at(-1)!.key}>
        <Checklist onDismiss={() => (isDismissed = true)} />
      </RouteKeyContext.Provider>
    </NavigatorContext.Provider>,
  );
  const asked: unknown[] = [];
  onFlowEvent((event) => asked.push(event));
  await card('Explore the note editor').click();
  expect(asked).toEqual([{ force: Flows.Editor }]);

  await finish(PromotionID.PersonalizationEditorFlowShown);
  await expect.element(card('Explore the note editor, done')).toBeInTheDocument();
  // Now index 1 is current, and praise starts at index 2.
  expect(praise.query()).toBeNull();

  // Two cards at once move the current index from 1 to 3, yet one praise has to cover both.
  await finish(PromotionID.PersonalizationReminderFlowShown, PromotionID.PersonalizationCameraFlowShown);
  await expect.element(praise).toBeVisible();
  await page.getByRole('button', { name: 'Close' }).click();
  await expect.element(praise).not.toBeInTheDocument();
  // Both count as praised, on other screens and devices, too.
  const praised = () => shown.get(getNodeID(PromotionID.HomeOnboardingCongratsModalShown));
  // Polled, because leaving the modal doesn't wait for its updates. From count 0 at index 3 it
  // marks twice.
  await expect.poll(praised).toBe(2);

  await finish(PromotionID.PersonalizationNotebookFlowShown);
  await expect.element(page.getByText('Congratulations!')).toBeVisible();
  // The last card gets no modal: with nothing left to do, the carousel gives way to the final
  // congratulation.
  expect(praise.query()).toBeNull();
  await page.getByRole('button', { name: 'Remove' }).click();
  expect(isDismissed).toBe(true);
});
