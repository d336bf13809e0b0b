/*
 * Checks the tours through a rendered `FlowManager`, driven by the same events that screens send.
 * Steps and endings write to one shared log, whose exact order is compared, so a step that runs
 * twice or too late shows up as an extra entry. Starting a tour takes a timer, which is why the
 * tests poll for the first entry, while later steps can be checked at once.
 */
import type { ReactNode } from 'react';
import { Text, View } from 'react-native';
import { afterEach, expect, test } from 'vitest';
import { Navigator, NavigatorContext } from '../../app/navigation/controller';
import { InFrontContext, useNoWayBack } from '../../base/back';
import { currentFlow, Flows, forceCloseFlow, forceFlow, next } from '../../base/onboardingFlow';
import { testDataLayer } from '../../data/testDataLayer';
import { createStore, showAlert, TooltipAnchor, TooltipLocation } from '../../kit';
import { show, wait } from '../../kit/testScreen';
import { useNonBusinessAccountNavCalloutFlow } from './callouts';
import { FlowManager } from './FlowManager';
import { type Flow, lazySeries, type Series, type UseFlow } from './flow';

const log: unknown[] = [];
afterEach(() => {
  // Emptied in place, since the helpers hold on to this one array.
  log.length = 0;
});
/**
 * Logs the bare name, or the name with the value if one was passed. Without an answer it returns a
 * clean-up that logs "left" and the name, which shows when the tour moves on.
 */
const step = (name: string, answer?: 'continue') => (input?: unknown) => {
  log.push(input === undefined ? name : [name, input]);
  return answer ?? (() => log.push(`left ${name}`));
};
const Bubble = () => <Text>Look</Text>;
const ended = () => log.push('ended');

/**
 * Shared by the tests, so a test that opens the drawer has to close it again.
 */
const navigator = new Navigator({ Home: null } as never);
/**
 * The screen has one anchor, for `NewNoteButton`; a bubble for another location has nothing to
 * point at.
 */
const manage = (...flows: (readonly [keyof typeof Flows, Flow | UseFlow])[]) =>
  show(
    <NavigatorContext.Provider value={navigator}>
      <TooltipAnchor tooltipLocation={TooltipLocation.NewNoteButton}>
        <View style={{ height: 40 }} />
      </TooltipAnchor>
      <FlowManager flows={flows.map(([id, flow]) => [Flows[id], flow] as const)} />
    </NavigatorContext.Provider>,
  );

test('a tour goes from step to step and ends once', async () => {
  const series: Series = [
    step('one'),
    step('passed', 'continue'),
    lazySeries(() => [step(`built after ${log.length}`)]),
    step('last', 'continue'),
  ];
  await manage(['Camera', { series, onComplete: ended }], ['Tags', { series: [step('other')] }]);
  // No tour is running yet, so this has no effect.
  next('nobody hears it');
  forceFlow(Flows.Camera);
  // Refused, since Camera already counts as running although its first step hasn't begun.
  forceFlow(Flows.Tags);
  // The controller is created in a later timer, so this call reaches nothing and isn't kept for
  // the first step.
  next('too early');
  await expect.poll(() => log).toEqual(['one']);
  // Leaves "one" and hands "a" to "passed", which continues. By then the log has three entries, so
  // the lazy step is named "built after 3", which proves that it wasn't built earlier.
  next('a');
  next('b');
  expect(log).toEqual([
    'one',
    'left one',
    ['passed', 'a'],
    'built after 3',
    'left built after 3',
    ['last', 'b'],
    'ended',
  ]);
  expect(currentFlow.get()).toBe(Flows.None);
  // After the end, neither going on nor closing may log anything more.
  next();
  forceCloseFlow();
  expect(log.at(-1)).toBe('ended');
});

test('however a tour ends, nothing of it stays', async () => {
  const flow: Flow = {
    series: (tour) => [
      () => {
        tour.showTooltip(TooltipLocation.NewNoteButton, Bubble, { blockingOverlayColor: 'transparent' });
        // This bubble and the timer below are still pending when the tour is closed, and have to
        // vanish with it.
        tour.showTooltip(TooltipLocation.EditButton, Bubble, { delay: 1000 });
        tour.after(1000, () => log.push('late'));
      },
    ],
    onComplete: ended,
  };
  const failing: Flow = {
    series: [
      () => {
        throw new Error('broken');
      },
    ],
    onComplete: ended,
  };
  const { device, ...screen } = await manage(['Camera', flow], ['Tags', failing]);
  for (const end of [
    forceCloseFlow,
    device.goBack,
    () => dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' })),
  ]) {
    // Each way of ending starts with an empty log, so a single "ended" is expected every time.
    log.length = 0;
    forceFlow(Flows.Camera);
    await expect.element(screen.getByText('Look')).toBeInTheDocument();
    end();
    expect(log).toEqual(['ended']);
    // Polled, because the overlay may leave the page a little after the tour has ended.
    await expect.poll(() => screen.container.querySelector('[data-testid="tooltip-overlay"]')).toBeNull();
  }
  // Longer than the 1000 ms of the pending timers, so one that survived would have logged "late"
  // by now.
  await wait(1050);
  expect(log).toEqual(['ended']);
  forceFlow(Flows.Tags);
  // The second entry comes from the failing tour: its error ends it, and `onComplete` still runs.
  await expect.poll(() => log).toEqual(['ended', 'ended']);
  expect(currentFlow.get()).toBe(Flows.None);
});

const isInFront = createStore(true);
const Cover = ({ children }: { children: ReactNode }) => (
  <InFrontContext.Provider value={isInFront.use()}>{children}</InFrontContext.Provider>
);
const isLocked = createStore(false);
function Lock() {
  useNoWayBack();
  return null;
}
const LockWhenAsked = () => isLocked.use() && <Lock />;

test.each([
  ['the loading screen', isInFront],
  ['the lock', isLocked],
])('a tour that lies behind %s isn’t left', async (_, cover) => {
  // The two stores mean opposite things: true is the uncovered state for `isInFront`, false for
  // `isLocked`. Starting from the current value lets one test flip either of them and flip it
  // back.
  const seen = cover.get();
  const { device } = await show(
    <NavigatorContext.Provider value={navigator}>
      <Cover>
        <FlowManager flows={[[Flows.Camera, { series: [step('one')], onComplete: ended }]]} />
      </Cover>
      <LockWhenAsked />
    </NavigatorContext.Provider>,
  );
  forceFlow(Flows.Camera);
  await expect.poll(() => log).toEqual(['one']);
  cover.set(!seen);
  // Gives React time to render the change before the step back.
  await wait(50);
  device.goBack();
  dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
  expect(log).toEqual(['one']);
  cover.set(seen);
  await wait(50);
  device.goBack();
  // "left one" is missing on purpose: closing a tour stops the controller without running the
  // step's clean-up.
  expect(log).toEqual(['one', 'ended']);
});

test('the step back that answers an alert doesn’t leave the tour below it', async () => {
  const { device, ...screen } = await manage(['Camera', { series: [step('one')], onComplete: ended }]);
  forceFlow(Flows.Camera);
  await expect.poll(() => log).toEqual(['one']);
  for (const goBack of [
    device.goBack,
    () => dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' })),
  ]) {
    // A new alert for each way back, since the previous one has been closed by then.
    showAlert('Your device is full');
    await expect.element(screen.getByText('Your device is full')).toBeVisible();
    goBack();
    await expect.poll(() => screen.getByText('Your device is full').query()).toBeNull();
    expect(log).toEqual(['one']);
  }
  device.goBack();
  expect(log).toEqual(['one', 'ended']);
});

test('a tour that points at nothing gives up', async () => {
  const flow: Flow = {
    // Nothing on this screen anchors `TagRow`, so the bubble can't appear.
    series: (tour) => [() => tour.showTooltip(TooltipLocation.TagRow, () => null)],
    onComplete: ended,
  };
  await manage(['Camera', flow]);
  forceFlow(Flows.Camera);
  // Leaves up to 6 s, far more than a poll's default, for the tour to give up.
  await expect.poll(() => log, { timeout: 6000 }).toEqual(['ended']);
});

const isReady = createStore(true);
/**
 * Reads the store, so the test can withdraw the tour's wish to begin and renew it.
 */
const useFirst: UseFlow = () => ({
  shouldActivate: isReady.use(),
  series: [step('first')],
  onComplete: ended,
});
const useSecond: UseFlow = () => ({ shouldActivate: true, series: [step('second')], onComplete: ended });

test('the first that may begin does, and begins again only after it was done', async () => {
  await manage(['Gamification', useFirst], ['RadicalOBE', useSecond]);
  await expect.poll(() => log).toEqual(['first']);
  forceCloseFlow();
  // The first tour still asks to begin, but has been done, so the second gets its turn.
  await expect.poll(() => log).toEqual(['first', 'ended', 'second']);
  forceCloseFlow();
  // Both still ask to begin and both are done, so a short wait must bring no new start.
  await wait(50);
  expect(log.at(-1)).toBe('ended');
  // Withdrawing the wish makes the manager forget that the tour was done; asking again then starts
  // it.
  isReady.set(false);
  await wait(50);
  isReady.set(true);
  await expect.poll(() => log.at(-1)).toBe('first');
});

test('a callout that the drawer was closed on comes the next time, unless it was seen', async () => {
  let seen = 0;
  // Stands in for the service: `created: 1` lies long before the drawer was rearranged, and each
  // mark raises the count that `Promotion` reports.
  testDataLayer({
    me: () => ({ created: 1, serviceLevel: 1 }),
    Promotion: () => ({ shownCount: seen }),
    promotionMarkShown: () => ({ success: ++seen > 0 }),
  });
  const { getByText } = await show(
    <NavigatorContext.Provider value={navigator}>
      <TooltipAnchor tooltipLocation={TooltipLocation.NavAllNotes}>
        <View style={{ height: 40 }} />
      </TooltipAnchor>
      <FlowManager flows={[[Flows.NonBusinessAccountNavCallouts, useNonBusinessAccountNavCalloutFlow]]} />
    </NavigatorContext.Provider>,
  );
  const running = expect.poll(() => currentFlow.get());
  navigator.drawer.set(true);
  await running.toBe(Flows.NonBusinessAccountNavCallouts);
  // Closed as soon as the tour runs, while the bubble still waits for its 300 ms, so nothing may
  // be recorded.
  navigator.drawer.set(false);
  await running.toBe(Flows.None);
  expect(seen).toBe(0);
  navigator.drawer.set(true);
  // This time the bubble is on the screen before the drawer closes, so the promotion is marked
  // exactly once.
  await expect.element(getByText('Got it')).toBeVisible();
  navigator.drawer.set(false);
  await expect.poll(() => seen).toBe(1);
  expect(currentFlow.get()).toBe(Flows.None);
});
