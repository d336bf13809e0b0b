/*
 * Checks when the tours of tasks may begin, that requests and hints which can't be met give way,
 * and that the notice about tasks is marked as seen. Promotions come from a fake data layer, and
 * the contexts are filled by hand, so a test decides what is asked for and what else is running.
 * The feature switch is a shared object, so it is turned off again after each test.
 */
import type { ReactNode } from 'react';
import { afterEach, expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { Navigator, NavigatorContext } from '../../app/navigation/controller';
import { FlowManagerContext, Flows, OnboardingGateContext } from '../../app/shell/later';
import { currentFlow } from '../../base/onboardingFlow';
import { destroyWatcherCache } from '../../data/client';
import { featuresEnabled } from '../../data/features';
import { PromotionID } from '../../data/promotionIDs';
import { testDataLayer } from '../../data/testDataLayer';
import { show } from '../../kit/testScreen';
import { FlowManager } from '../../onboarding/flows/FlowManager';
import { FleFlow, initialValue, type TasksKingdomAction, TasksKingdomContext } from '../state';
import { useShouldShowFLE, useTaskEditorMetadataFlow, useTaskTabsFlow } from './flows';
import { TaskFleBeta } from './TaskFleBeta';

afterEach(() => {
  featuresEnabled.tasks = false;
});

/**
 * Cached watchers are dropped first, or an answer from an earlier test could still be read. The
 * `Promotion:` prefix is cut off before comparing, and a listed id answers with a count of 1.
 */
const seen = (...ids: string[]) => {
  destroyWatcherCache();
  testDataLayer({
    Promotion: ({ id }) => ({ shownCount: ids.includes(String(id).replace('Promotion:', '')) ? 1 : 0 }),
  });
};

// The columns are the case, the flow asked for, whether tasks are on the screen, the promotions
// seen and whether the tour may begin.
test.each<[string, FleFlow | undefined, boolean, string[], boolean]>([
  ['when it is asked for', FleFlow.Intro, false, [], true],
  ['not by itself', undefined, true, [], false],
  ['once', FleFlow.Intro, false, [PromotionID.TaskFleIntroShown], false],
  ['later, among the tasks', undefined, true, [PromotionID.TaskFleIntroRemindMe], true],
  ['later, and not elsewhere', FleFlow.Intro, false, [PromotionID.TaskFleIntroRemindMe], false],
  [
    'never again',
    undefined,
    true,
    [PromotionID.TaskFleIntroRemindMe, PromotionID.TaskFleIntroDontAskAgain],
    false,
  ],
])('the tour of tasks begins %s', async (_when, asked, isInTasks, ids, expected) => {
  featuresEnabled.tasks = true;
  seen(...ids);
  const { result } = await renderHook(() => useShouldShowFLE(asked, isInTasks));
  // Until their status is known, promotions count as seen, which gives false. The wait keeps cases
  // that expect false from passing on that first value.
  await new Promise((done) => setTimeout(done, 100));
  await expect.poll(() => result.current).toBe(expected);
  // With tasks switched off, even the cases that gave true must give false.
  featuresEnabled.tasks = false;
  const off = await renderHook(() => useShouldShowFLE(asked, isInTasks));
  expect(off.result.current).toBe(false);
});

test('a hint that can’t be shown now isn’t kept for later', async () => {
  featuresEnabled.tasks = true;
  seen(PromotionID.TaskFleBetaShown);
  // Actions are collected but not applied, so the request stays in the state and the drops can be
  // counted.
  const actions: TasksKingdomAction[] = [];
  // One switch sets both conditions for a drop: a new user's onboarding and another running tour.
  let isBusy = false;
  const around = ({ children }: { children: ReactNode }) => (
    <OnboardingGateContext.Provider value={{ hasNewUserExperience: isBusy, hasExistingUserSeries: false }}>
      <FlowManagerContext.Provider
        value={{
          currentFlow: isBusy ? Flows.TaskIntroTour : Flows.None,
          next() {},
          forceFlow() {},
          forceCloseFlow() {},
        }}
      >
        <TasksKingdomContext.Provider
          value={[{ ...initialValue, fleFlow: FleFlow.Kingdom }, (action) => void actions.push(action)]}
        >
          {children}
        </TasksKingdomContext.Provider>
      </FlowManagerContext.Provider>
    </OnboardingGateContext.Provider>
  );
  const { result, rerender } = await renderHook(() => [useTaskTabsFlow(), useTaskEditorMetadataFlow()], {
    wrapper: around,
  });
  const areReady = () => result.current.map(({ shouldActivate }) => shouldActivate);
  // `Kingdom` leads to the tabs, as the notice has been seen, but not to the metadata hint.
  await expect.poll(areReady).toEqual([true, false]);
  expect(actions).toEqual([]);
  isBusy = true;
  await rerender();
  await expect.poll(areReady).toEqual([false, false]);
  // One drop, though two flows are rendered: the metadata flow wasn't asked for and has nothing to
  // clear.
  expect(actions).toEqual([{ type: 'SetFleFlow' }]);
});

test('a hint whose place isn’t on the screen doesn’t keep other tours away', async () => {
  featuresEnabled.tasks = true;
  seen();
  await show(
    <NavigatorContext.Provider value={new Navigator({ Home: null } as never)}>
      <TasksKingdomContext.Provider value={[{ ...initialValue, fleFlow: FleFlow.Tabs }, () => {}]}>
        <FlowManager flows={[[Flows.TaskTabs, useTaskTabsFlow]]} />
      </TasksKingdomContext.Provider>
    </NavigatorContext.Provider>,
  );
  await expect.poll(() => currentFlow.get()).toBe(Flows.TaskTabs);
  // Nothing rendered here offers the hint a place, so the tour that has just begun must end by
  // itself, for which it gets up to 10 seconds.
  await expect.poll(() => currentFlow.get(), { timeout: 10_000 }).toBe(Flows.None);
});

test('the notice that tasks are new goes at a press, and is marked as seen', async () => {
  const marked: unknown[] = [];
  testDataLayer({
    promotionMarkShown: ({ promotion }) => {
      marked.push(promotion);
      return { success: true };
    },
  });
  let dismissed = 0;
  const screen = await show(<TaskFleBeta dismissModal={() => dismissed++} />);
  await expect.element(screen.getByRole('heading', { name: 'Introducing tasks' })).toBeVisible();
  await screen.getByRole('button', { name: 'Got it' }).click();
  await expect.poll(() => marked).toEqual(['Promotion:TaskFleBetaShown']);
  expect(dismissed).toBe(1);
});
