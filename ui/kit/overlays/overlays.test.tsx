/*
 * Checks the overlays in a real browser by what a user would see, reach or focus. Many tests mount
 * a screen with show, call an operation from outside React, often through the shared object that
 * Grab fills, and then poll the page until the expected state is there. Pauses of about 350 ms set
 * a press clear of what came just before, because several tests check that a hasty second press
 * does nothing. Fake clocks, window sizes and the text direction are shared by the whole page, so
 * they are put back after the tests that change them.
 */
import { type ContextType, type ReactNode, useContext, useState } from 'react';
import { ScrollView, View } from 'react-native';
import { afterEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { InFrontContext } from '../../base/back';
import { testHost } from '../../base/testHost';
import {
  ActionSheet,
  BasicButton,
  CtaButton,
  FixedContentModalFullScreen1Btn,
  FocusHolder,
  HalcyonModal,
  HalcyonTextInput,
  HeaderImageButton,
  hideSpinner,
  hideToast,
  KitModal,
  leaveToasts,
  ModalContainer,
  ModalPartialScreen2Btn,
  ModalPresenterContext,
  ModalPresenterProvider,
  OrbletAnchor,
  OrbletContainer,
  OrbletContext,
  OrbletLocation,
  OrbletProvider,
  OverflowIcon,
  PortraitLockedView,
  RootViewFirstResponderCaptureListener,
  setHost,
  showAlert,
  showNoConnection,
  showSpinner,
  showToast,
  showToastsSequence,
  HalcyonText as Text,
  TextInputModal,
  TooltipAnchor,
  TooltipContext,
  TooltipLocation,
  TooltipPosition,
  TraitCollectionContext,
  TraitCollectionProvider,
} from '..';
import { fakeNavigation } from '../testNavigation';
import { show, wait } from '../testScreen';
import { placeTooltip, placeWithRoom } from './TooltipContainer';

// Done here rather than in the tests, so that a failed one doesn't leave its fake clock to the
// next.
afterEach(() => void vi.useRealTimers());

/** The overlays' operations, as a component below their providers gets them. */
const given = {} as {
  tooltips: ContextType<typeof TooltipContext>;
  orblets: ContextType<typeof OrbletContext>;
  presenter: ContextType<typeof ModalPresenterContext>;
};
/**
 * Writes the values while rendering. A change of any of the three contexts renders it again, so
 * given holds the newest state; tests read it afresh in their polls instead of keeping a copy. It
 * has to stand below the providers it is to report.
 */
function Grab() {
  given.tooltips = useContext(TooltipContext);
  given.orblets = useContext(OrbletContext);
  given.presenter = useContext(ModalPresenterContext);
  return null;
}
/**
 * The default label is what the tooltip tests look for when they pass no componentProps.
 */
const Body = ({ label = 'Hint' }: { label?: string }) => <Text>{label}</Text>;
/**
 * Grows with every render of Modal, so the first entry belongs to the first modal presented.
 */
const dismissals: (() => void)[] = [];
function Modal({ name, dismissModal }: { name: string; dismissModal: () => void }) {
  dismissals.push(dismissModal);
  // State keeps the name from the first render for as long as the instance lives. A new name on
  // the page therefore proves a new instance, not the old one with other props.
  const [first] = useState(name);
  return <Text>{first}</Text>;
}
/**
 * Nothing in this file resets this count, so a test that expects exactly one call relies on no
 * earlier test having rendered Control.
 */
const mounted = vi.fn();
/**
 * The ref is a new function at each render and is called again then, so the count shows a needless
 * second render as well as a second mount.
 */
const Control = () => <View ref={(view) => void (view && mounted())} style={{ height: 40 }} />;

/**
 * Exact matching keeps 'Busy' from finding 'Still busy' too. The locator looks again at each use,
 * so it can also report that a text has gone.
 */
const text = (value: string) => page.getByText(value, { exact: true });

describe('alerts', () => {
  // Enter alone must not press a button, since the user may have been typing when the alert came
  // up. Only after Tab has chosen a button does Enter act.
  test('arm no button before one is chosen, and always have a way out', async () => {
    await show(null);
    const onPress = vi.fn();
    showAlert('Delete it?', undefined, [{ text: 'Delete', onPress }]);
    // Waits behind the first alert. An empty list must still end up with a button, or this one
    // could not be closed by the keys below.
    showAlert('No buttons', undefined, []);
    await expect.element(text('Delete')).toBeVisible();
    await userEvent.keyboard('{Enter}');
    expect(onPress).not.toHaveBeenCalled();
    await userEvent.keyboard('{Tab}{Enter}');
    expect(onPress).toHaveBeenCalledOnce();
    await expect.element(text('No buttons')).toBeVisible();
    // Raised while 'No buttons' is still open, so it shows up as soon as that one is closed.
    showAlert('Third');
    await wait(350);
    await userEvent.keyboard('{Tab}{Enter}');
    await expect.element(text('Third')).toBeVisible();
    await wait(350);
    // Tab and Enter have just closed the alert before; the new one must not have inherited the
    // choice.
    await userEvent.keyboard('{Enter}');
    await expect.element(text('Third')).toBeVisible();
    await text('OK').click();
    await expect.poll(() => text('Third').query()).toBeNull();
  });

  test('wait for their turn, and a button acts once', async () => {
    await show(null);
    const onPress = vi.fn();
    showAlert('First', 'one', [{ text: 'Yes', onPress }]);
    showAlert('Second');
    await expect.element(text('Yes')).toBeVisible();
    // Taken now, because the button is gone by the time the position is needed.
    const { x, y } = text('Yes').element().getBoundingClientRect();
    // The timestamp of an event is set when it is constructed, not when it is dispatched. Building
    // it here lets it arrive much later and still carry this earlier moment. The detail of 2 marks
    // it as the second click of a double click.
    const late = new MouseEvent('click', { bubbles: true, detail: 2, clientX: x, clientY: y });
    // The second click falls on the alert that is leaving or on the one that takes its place.
    // Neither may take it as an answer.
    await text('Yes').dblClick();
    await expect.element(text('Second')).toBeVisible();
    expect(onPress).toHaveBeenCalledOnce();
    expect(text('First').query()).toBeNull();
    await wait(350);
    // From the same moment as the first, but a busy device brings it only now.
    text('OK').element().dispatchEvent(late);
    // Gives a click that was wrongly accepted the time to show its effect; the check after it
    // would otherwise pass too early.
    await wait(50);
    await expect.element(text('Second')).toBeVisible();
    await text('OK').click();
    await expect.poll(() => page.getByRole('alertdialog').query()).toBeNull();
  });

  // Both a network that is back (true) and an unknown state (null) take the alert away.
  test.each([true, null])('that the network is gone stays no longer than that (then %s)', async (after) => {
    const { device } = await show(null);
    device.setReachable(false);
    showNoConnection('No chat');
    await expect.element(text('No chat')).toBeVisible();
    // Reporting the same state once more is no reason to close it.
    device.setReachable(false);
    await expect.element(text('No chat')).toBeVisible();
    device.setReachable(after);
    await expect.poll(() => text('No chat').query()).toBeNull();
  });

  test('stay over a modal that opens after them', async () => {
    const close = vi.fn();
    const { device, redraw } = await show(null);
    showAlert('Not saved', undefined, [], { cancelable: true });
    await expect.element(text('OK')).toBeVisible();
    // The modal mounts after the alert, so plain document order would put it on top.
    await redraw(
      <KitModal onRequestClose={close}>
        <Text>{'Modal'}</Text>
      </KitModal>,
    );
    await expect.element(text('Modal')).toBeInTheDocument();
    await wait(50);
    const { left, top } = text('OK').element().getBoundingClientRect();
    // Being visible doesn't rule out being covered. The topmost element at a point 5 pixels inside
    // the button tells whether a tap would reach it.
    expect(document.elementFromPoint(left + 5, top + 5)).toBe(text('OK').element());
    device.goBack();
    await expect.poll(() => text('Not saved').query()).toBeNull();
    // The back step was used up by the alert and didn't go on to the modal.
    expect(close).not.toHaveBeenCalled();
  });

  test('take the back step before what lies under them, as the safe answer where they may', async () => {
    const close = vi.fn();
    const { device } = await show(
      <KitModal visible onRequestClose={close}>
        <Text>{'Modal'}</Text>
      </KitModal>,
    );
    const keep = vi.fn();
    // These four come up one after the other, each with another answer to the back step: refused,
    // closed, and twice taken as the button with the cancel style.
    showAlert('Strict', undefined, [], { cancelable: false });
    showAlert('Loose', undefined, [], { cancelable: true });
    const answers = [{ text: 'Leave' }, { text: 'Stay', style: 'cancel', onPress: keep } as const];
    showAlert('Leave?', undefined, answers);
    // Not cancelable, yet it offers a cancel button, so the back step is expected to press that
    // one.
    showAlert('Delete?', undefined, answers, { cancelable: false });
    await expect.element(text('Strict')).toBeVisible();
    device.goBack();
    await expect.element(text('Strict')).toBeVisible();
    await text('OK').click();
    await expect.element(text('Loose')).toBeVisible();
    await wait(350);
    device.goBack();
    await expect.element(text('Leave?')).toBeVisible();
    await wait(350);
    device.goBack();
    await expect.element(text('Delete?')).toBeVisible();
    await wait(350);
    device.goBack();
    await expect.poll(() => text('Delete?').query()).toBeNull();
    // Once for 'Leave?' and once for 'Delete?'. The two alerts before them had no such button.
    expect(keep).toHaveBeenCalledTimes(2);
    expect(close).not.toHaveBeenCalled();
    // With no alert left, the same step reaches the modal.
    device.goBack();
    expect(close).toHaveBeenCalledOnce();
  });
});

describe('toasts', () => {
  test('come one after the other, each for three seconds, also with equal texts', async () => {
    // Just these two are faked. Animation frames stay real, and wait0 depends on them.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    await show(null);
    showToastsSequence([{ data: 'same', position: 'bottom' }, { data: 'same' }, { data: 'last' }]);
    const shown = () => page.getByTestId('toast').query()?.textContent;
    await expect.poll(shown).toBe('same');
    // The limit is tested from both sides: still there at 2999 ms, gone at 3000.
    vi.advanceTimersByTime(2999);
    expect(shown()).toBe('same');
    // Both toasts read 'same', so their text can't tell them apart; a different element can.
    const first = page.getByTestId('toast').element();
    vi.advanceTimersByTime(1);
    await expect.poll(() => page.getByTestId('toast').query()).not.toBe(first);
    // Lets the second toast settle for two real frames before the clock moves on, so that its full
    // three seconds are counted.
    await wait0();
    vi.advanceTimersByTime(2999);
    expect(shown()).toBe('same');
    vi.advanceTimersByTime(1);
    await expect.poll(shown).toBe('last');
    // The last toast named no position, so this also checks that it went to the bottom.
    hideToast({ position: 'bottom' });
    await expect.poll(shown).toBeUndefined();
  });

  test('go with the screen that raised them, unless they came along with the next or matter there', async () => {
    // How long a toast has been up matters here, so the performance clock has to advance together
    // with the timers.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
    await show(null);
    const shown = () => page.getByTestId('toast').query()?.textContent;
    showToast({ data: 'Moved to trash' });
    // At age 0 the toast stays: it was raised just as the screen changed and belongs to the next
    // one.
    leaveToasts();
    await expect.poll(shown).toBe('Moved to trash');
    vi.advanceTimersByTime(1500);
    // After 1500 ms it has been up long enough to go with the screen, well before its own three
    // seconds are over.
    leaveToasts();
    await expect.poll(shown).toBeUndefined();
    // What came later hasn't been read yet.
    showToast({ data: 'Tag created' });
    // Waits behind 'Tag created'. Leaving then drops the one that was showing and brings this one
    // up.
    showToast({ data: 'Tag moved' });
    vi.advanceTimersByTime(1500);
    leaveToasts();
    await expect.poll(shown).toBe('Tag moved');
    showToast({ data: 'Tag moved back' });
    // With 0, even a toast that has just come up goes, and so does the one waiting behind it.
    leaveToasts(0);
    await expect.poll(shown).toBeUndefined();
    // Age doesn't count for a lasting toast: it is as old as the one that went above, and stays.
    showToast({ data: 'Downloading', isLasting: true });
    vi.advanceTimersByTime(1500);
    leaveToasts();
    await expect.poll(shown).toBe('Downloading');
  });

  test('stand beside the spinner, and nothing empty keeps the slot', async () => {
    await show(null);
    // An empty text, and a plain text where 'over' is asked for, have nothing to show. If they
    // took the slot, 'Saved' would have to wait for them.
    showToast({ data: '' });
    showToast({ data: 'no element', position: 'over' });
    showSpinner('Busy');
    showSpinner('Still busy');
    showToast({ data: 'Saved' });
    await expect.element(text('Saved')).toBeVisible();
    await expect.element(text('Busy')).toBeVisible();
    // The spinners queue: hiding the first brings up the second, and it takes a second call to
    // clear the screen.
    hideSpinner();
    await expect.element(text('Still busy')).toBeVisible();
    hideSpinner();
    await expect.poll(() => text('Still busy').query()).toBeNull();
    await expect.element(text('Saved')).toBeVisible();
  });
});
/** One turn of the browser that the fake clock doesn't hold. */
const wait0 = () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));

describe('tooltips', () => {
  // The layer that keeps touches from the rest of the app while a locking tooltip is active.
  const overlay = () => page.getByTestId('tooltip-overlay').query();
  const at = TooltipLocation.NavAllNotes;

  test('never lock the app when their anchor is missing', async () => {
    // Only NavTags has an anchor here. The locking tooltip is shown for a location that nobody
    // draws.
    await show(
      <>
        <Grab />
        <TooltipAnchor tooltipLocation={TooltipLocation.NavTags}>
          <Text>{'Tags'}</Text>
        </TooltipAnchor>
      </>,
    );
    given.tooltips.showTooltip(TooltipLocation.NavTags, Body, { componentProps: { label: 'Other' } });
    given.tooltips.showTooltip(at, Body, { blockingOverlayColor: 'transparent' });
    await expect.element(text('Other')).toBeVisible();
    // The lock is there at first, since the anchor could still turn up; it has to give up within
    // the time allowed below.
    expect(overlay()).not.toBeNull();
    await expect.poll(overlay, { timeout: 2500 }).toBeNull();
    expect(text('Hint').query()).toBeNull();
  });

  test('find their anchor, also when shown again, and keep the control as it is', async () => {
    const { redraw } = await show(
      <>
        <Grab />
        <TooltipAnchor tooltipLocation={at}>
          <Control />
        </TooltipAnchor>
      </>,
    );
    const outside = vi.fn();
    given.tooltips.showTooltip(at, Body, { onPressOutside: outside });
    await expect.element(text('Hint')).toBeVisible();
    // The same location again, so the content is replaced without the tooltip having been hidden
    // in between.
    given.tooltips.showTooltip(at, Body, { componentProps: { label: 'Again' }, onPressOutside: outside });
    await expect.element(text('Again')).toBeVisible();
    given.tooltips.onOutsidePress();
    expect(outside).toHaveBeenCalledOnce();
    // The anchor wraps the control without mounting or drawing it a second time when the tooltip
    // comes, changes or is pressed away.
    expect(mounted).toHaveBeenCalledOnce();
    await redraw(<Grab />);
    await expect.poll(() => text('Again').query()).toBeNull();
    // Losing the anchor takes the bubble off the screen but leaves the tooltip active, so it could
    // come back with its anchor.
    expect(given.tooltips.activeTooltips.has(at)).toBe(true);
    given.tooltips.onOutsidePress();
    // Still once: a touch isn't reported as outside a tooltip that can't be seen.
    expect(outside).toHaveBeenCalledOnce();
  });

  test('go with the screen of their anchor, and come back with it', async () => {
    // With display none the anchor stays mounted but has no box, as on a screen that is kept
    // behind another.
    const screen = (display: 'flex' | 'none') => (
      <>
        <Grab />
        <View style={{ display }}>
          <TooltipAnchor tooltipLocation={at}>
            <Control />
          </TooltipAnchor>
        </View>
      </>
    );
    const { redraw } = await show(screen('flex'));
    given.tooltips.showTooltip(at, Body);
    await expect.element(text('Hint')).toBeVisible();
    await redraw(screen('none'));
    await expect.poll(() => text('Hint').query(), { timeout: 3000 }).toBeNull();
    await redraw(screen('flex'));
    await expect.element(text('Hint')).toBeVisible();
  });

  test('are gone while what they point at is scrolled away, also under a bar', async () => {
    await show(
      <>
        <Grab />
        <ScrollView testID="list" style={{ height: 300, scrollPaddingTop: 60 } as object}>
          <View style={{ height: 100 }} />
          <TooltipAnchor tooltipLocation={at}>
            <Control />
          </TooltipAnchor>
          <View style={{ height: 1000 }} />
        </ScrollView>
      </>,
    );
    given.tooltips.showTooltip(at, Body);
    await expect.element(text('Hint')).toBeVisible();
    const list = page.getByTestId('list').element();
    // The control lies from 100 to 140 in the content, so it now stands from -10 to 30. Its lower
    // part is still inside the list, but above the 60 pixels that the bar covers.
    list.scrollTop = 110;
    await expect.poll(() => text('Hint').query()).toBeNull();
    // Long enough for a repeated attempt to bring the control into sight, which would drag the
    // list away from where the user put it.
    await wait(300);
    expect([text('Hint').query(), list.scrollTop]).toEqual([null, 110]);
    // The control now stands from 80 to 120, clear of the bar, so the tooltip returns without a
    // scroll of its own.
    list.scrollTop = 20;
    await expect.element(text('Hint')).toBeVisible();
    expect(list.scrollTop).toBe(20);
  });

  test('don’t lie over a card that leaves their screen in view', async () => {
    // The anchor keeps its place and size; being in front is the one thing that changes.
    const screen = (isInFront: boolean) => (
      <>
        <Grab />
        <InFrontContext.Provider value={isInFront}>
          <TooltipAnchor tooltipLocation={at}>
            <Control />
          </TooltipAnchor>
        </InFrontContext.Provider>
      </>
    );
    const { redraw } = await show(screen(true));
    given.tooltips.showTooltip(at, Body);
    await expect.element(text('Hint')).toBeVisible();
    await redraw(screen(false));
    await expect.poll(() => text('Hint').query()).toBeNull();
    await redraw(screen(true));
    await expect.element(text('Hint')).toBeVisible();
  });

  test('never stand there two at once: the one that locks the rest comes first, then the newest', async () => {
    const { NavTags, NavTasks, NavTrash } = TooltipLocation;
    const places = [NavTags, NavTasks, NavTrash];
    await show(
      <>
        <Grab />
        {places.map((place) => (
          <TooltipAnchor key={place} tooltipLocation={place}>
            <Text>{'Place'}</Text>
          </TooltipAnchor>
        ))}
      </>,
    );
    const outside = vi.fn();
    // An overlay colour is what makes a tooltip lock the rest, even when it is transparent.
    const lock = { blockingOverlayColor: 'transparent', componentProps: { label: 'Locks' } };
    given.tooltips.showTooltip(NavTags, Body, { componentProps: { label: 'Old' }, onPressOutside: outside });
    given.tooltips.showTooltip(NavTasks, Body, lock);
    given.tooltips.showTooltip(NavTrash, Body, { componentProps: { label: 'New' } });
    // Before all three are measured, one of them may be on show simply because it was ready first,
    // and the order would prove nothing.
    const isReady = () => places.every((place) => given.tooltips.activeTooltips.get(place)?.anchorProps);
    await expect.poll(isReady).toBe(true);
    // Collects every bubble on the page, so the comparison with a single label also proves that no
    // second one is there.
    const seen = () =>
      page
        .getByRole('tooltip')
        .elements()
        .map((bubble) => bubble.textContent);
    for (const [place, label] of [
      [NavTasks, 'Locks'],
      [NavTrash, 'New'],
      [NavTags, 'Old'],
    ] as const) {
      await expect.poll(seen).toEqual([label]);
      // The callback belongs to 'Old'. The presses made while 'Locks' and 'New' are showing must
      // not reach it; the last round presses it just once, after this check.
      expect(outside).not.toHaveBeenCalled();
      given.tooltips.onOutsidePress();
      given.tooltips.hideTooltip(place);
    }
    expect(outside).toHaveBeenCalledOnce();
  });

  test('appear after their delay although they were hidden meanwhile', async () => {
    await show(<Grab />);
    given.tooltips.showTooltip(at, Body, { delay: 50 });
    given.tooltips.hideTooltip(at);
    // Asks the state and not the page, since there is no anchor here that could make the tooltip
    // visible.
    await expect.poll(() => given.tooltips.activeTooltips.has(at)).toBe(true);
  });

  // An anchor of 40 by 20 at (100, 200) with a gap of 12. The cases below are worked out from
  // these numbers.
  const frame = (position: TooltipPosition, horizontal = 0) => ({
    anchorPosition: { x: 100, y: 200, width: 40, height: 20 },
    position,
    offsets: { horizontal: 0, vertical: 12, triangleOffsets: { horizontal, vertical: 0 } },
  });
  // The window is 390 wide and the bubble 200 by 50. Below, top is 200 + 20 + 12 = 232; above, it
  // is 200 - 12 - 50 = 138. Centred, left is 120 - 100 = 20. At the right, the distance from the
  // window's edge is 390 - 140 = 250. The horizontal triangle offset of 10 takes the pointer from
  // 12 to 22 at TopLeft and leaves it at 12 at BottomLeft.
  test.each([
    ['BottomCenter', 0, { top: 232, left: 20 }, { top: -9, left: 88 }],
    ['TopLeft', 10, { top: 138, left: 100 }, { bottom: -9, left: 22 }],
    ['BottomLeft', 10, { top: 232, left: 100 }, { top: -9, left: 12 }],
    ['TopRight', 0, { top: 138, right: 250 }, { bottom: -9, right: 12 }],
  ] as const)('lie at %s of their anchor', (position, triangle, bubble, pointer) => {
    const placed = placeTooltip(frame(TooltipPosition[position], triangle), 390, { width: 200, height: 50 });
    expect(placed).toMatchObject({ bubble, pointer });
  });
  test('lie at the other side in languages from right to left', () => {
    document.dir = 'rtl';
    // The direction belongs to the document that the later tests use as well, so it is reset even
    // if this one fails.
    onTestFinished(() => {
      document.dir = '';
    });
    // TopLeft gives the numbers that TopRight has in the table above.
    const placed = placeTooltip(frame(TooltipPosition.TopLeft), 390, { width: 200, height: 50 });
    expect(placed).toMatchObject({ bubble: { right: 250 }, pointer: { right: 12 } });
  });
  // Below, a bubble of 50 ends at 282: inside a window of 400, outside one of 280, where it moves
  // up to 138. One of 190 would start at 200 - 12 - 190 = -2 above and end at 422 below. Neither
  // fits, so it stays below.
  test.each([
    ['stay below while there is room', 400, 232],
    ['go above at the foot of the window', 280, 138],
    ['stay below if there is no room at all', 280, 232, 190],
  ])('%s', (_, height, top, own = 50) => {
    const window = { width: 390, height };
    const placed = placeWithRoom(frame(TooltipPosition.BottomLeft), window, { width: 200, height: own });
    expect(placed.bubble.top).toBe(top);
  });
});

/**
 * The one method used here; the type that cdp returns is cast to it.
 */
interface Protocol {
  send(method: string, params: object): Promise<unknown>;
}
/** A real touch: the browser makes the press of it when the finger is up again. */
async function tap(view: Element) {
  // The tests run in a frame that may be drawn scaled, while the protocol counts in pixels of the
  // outer page. With the frame at 200 and a scale of 0.5, a point at 100 inside lies at 200 + 50 =
  // 250.
  const frame = window.frameElement as HTMLElement;
  const outer = frame.getBoundingClientRect();
  const scale = outer.width / frame.clientWidth;
  const { left, top, width, height } = view.getBoundingClientRect();
  const finger = { x: outer.left + (left + width / 2) * scale, y: outer.top + (top + height / 2) * scale };
  const browser = cdp() as unknown as Protocol;
  await browser.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [finger] });
  // Leaves time for the start of the touch to end the orblet before the press arrives, which is
  // the case the catcher is kept for.
  await wait(50);
  await browser.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}

/**
 * Wires the app's main view in small: a touch anywhere in it counts as outside the orblet. It must
 * be rendered below OrbletProvider, or it gets the default context, whose operations do nothing.
 */
const Root = ({ children }: { children: ReactNode }) => (
  <RootViewFirstResponderCaptureListener
    style={{ width: 390, height: 400 }}
    onFirstResponderCapture={useContext(OrbletContext).onOutsidePress}
  >
    {children}
    <OrbletContainer />
  </RootViewFirstResponderCaptureListener>
);
test.each([
  ['acts as well', false, 1],
  ['does nothing else when the anchor wants it so', true, 0],
])('the touch that ends an orblet %s', async (_, outsidePressOnly, presses) => {
  // This test renders without show, so it sets the host itself; the provider emits its events
  // there.
  setHost(testHost().host);
  const outside = vi.fn();
  const press = vi.fn();
  await render(
    <OrbletProvider>
      <Root>
        <Grab />
        <OrbletAnchor
          orbletLocation={OrbletLocation.NewNote}
          onPressOutside={outside}
          outsidePressOnly={outsidePressOnly}
        >
          <CtaButton text="New" onPress={press} />
        </OrbletAnchor>
      </Root>
    </OrbletProvider>,
  );
  given.orblets.showOrblet(OrbletLocation.NewNote);
  // The anchor reports some 300 ms after the orblet is shown. A touch before that would find
  // neither the callback nor the catcher.
  await expect.poll(() => given.orblets.orbletAnchors.size).toBe(1);
  await tap(text('New').element());
  await expect.poll(() => given.orblets.activeOrblet).toBeNull();
  // The orblet ends with the start of the touch and the press comes later, so a press that should
  // have been swallowed needs time to be counted.
  await wait(100);
  expect([outside.mock.calls.length, press.mock.calls.length]).toEqual([1, presses]);
  // The catcher outlives the orblet for a while, but it must not go on covering the screen.
  await expect.poll(() => page.getByTestId('orblet-catcher').query()).toBeNull();
});

test('the latest modal takes the place of the one before, and either can dismiss it', async () => {
  await show(
    <ModalPresenterProvider>
      <Grab />
      <ModalContainer />
    </ModalPresenterProvider>,
  );
  given.presenter.presentComponentAsModal(Modal, { name: 'first' });
  await expect.element(text('first')).toBeVisible();
  given.presenter.presentComponentAsModal(Modal, { name: 'second', dismissModal: 'mine' });
  await expect.element(text('second')).toBeVisible();
  // The modals don't stack: the first has left the page, it isn't just covered.
  expect(text('first').query()).toBeNull();
  // This function was given to the first modal, yet it closes the one that took its place.
  dismissals[0]?.();
  await expect.poll(() => given.presenter.isPresenting).toBe(false);
});

// The alert has no element to render, so its entry returns null and the test raises it by a call
// instead.
test.each<[string, (close: () => void) => ReactNode]>([
  ['an alert', () => null],
  ['a sheet', () => <ActionSheet navigation={fakeNavigation({ sections: [] })} />],
  ['a card', (close) => <ModalPartialScreen2Btn ctaText="Try it" onCtaTap={close} />],
  ['a page', (close) => <HalcyonModal onClose={close} />],
])('%s gives the focus back when it goes', async (_, overlay) => {
  const name = 'Ask';
  // The button keeps its place in the fragment, so the redraws leave the same DOM element and the
  // identity checks below hold.
  const screen = (content: ReactNode) => (
    <>
      <BasicButton>{name}</BasicButton>
      {content}
    </>
  );
  const { redraw } = await show(screen(null));
  const opener = page.getByRole('button', { name }).element() as HTMLElement;
  opener.focus();
  // The overlays are taken away by a redraw, so the callback that would close them has nothing to
  // do.
  const element = overlay(() => {});
  if (element) await redraw(screen(element));
  else showAlert('Question');
  // Without this step the last check would also pass for an overlay that never took the focus.
  await expect.poll(() => document.activeElement).not.toBe(opener);
  if (element) await redraw(screen(null));
  else await text('OK').click();
  await expect.poll(() => document.activeElement).toBe(opener);
  // The Tab key still leads there.
  expect(opener.tabIndex).toBe(0);
  // A tabindex left on the button would show that making it focusable for the return had altered
  // it for good.
  expect(opener.hasAttribute('tabindex')).toBe(false);
});

test('Escape closes what is on top, one thing at a press, and only that can be reached meanwhile', async () => {
  const log: string[] = [];
  // The key keeps this button mounted through the redraws, so the element looked up once can be
  // checked again at the end.
  const behind = <CtaButton key="behind" text="Behind" onPress={() => {}} />;
  const { redraw } = await show([behind]);
  // An inert ancestor shuts off focus and touches for everything inside it, so a single one on the
  // way up is enough.
  const isReachable = (element: Element) => element.closest('[inert]') === null;
  await redraw([
    behind,
    <HalcyonModal key="page" onClose={() => log.push('page')}>
      <Text>Page</Text>
    </HalcyonModal>,
    <ModalPartialScreen2Btn
      key="card"
      ctaText="Try it"
      onCtaTap={() => {}}
      onCancel={() => log.push('card')}
    />,
  ]);
  const [button, onPage, onCard] = ['Behind', 'Page', 'Try it'].map((name) => text(name).element());
  expect([button!, onPage!, onCard!].map(isReachable)).toEqual([false, false, true]);
  // The alert joins the stack last and makes the card, which was reachable until now, inert.
  showAlert('Question', undefined, [], { cancelable: true });
  await expect.element(text('Question')).toBeVisible();
  expect([onPage!, onCard!, text('Question').element()].map(isReachable)).toEqual([false, false, true]);
  // In Safari, the key that gives up a half-typed word comes after its composition.
  for (const keyCode of [229, 27]) {
    await expect.element(text('Question')).toBeVisible();
    const key = { key: 'Escape', keyCode, bubbles: true, cancelable: true };
    // Sent by hand, since the key codes matter. With 229 the key belongs to the composition and
    // the alert must stay, as the next round checks first; with 27 it closes.
    document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', key));
  }
  await expect.element(text('Question')).not.toBeInTheDocument();
  // The press that closed the alert didn't go on to the card or the page.
  expect(log).toEqual([]);
  await userEvent.keyboard('{Escape}');
  // The callback does no more than log, so the card stays until the redraw below. The page under
  // it has heard nothing.
  expect(log).toEqual(['card']);
  await redraw([behind]);
  expect(isReachable(button!)).toBe(true);
});

/**
 * The alert is raised once the sheet has closed, so the two follow each other and don't overlap.
 */
const asking = [{ key: 1, title: 'Delete', onDismissAfterPress: () => showAlert('Sure?') }];
/**
 * Really closes on pop, unlike the plain fake navigation; the question depends on that.
 */
function Menu() {
  const [isOpen, setIsOpen] = useState(true);
  const screen = fakeNavigation({ sections: [{ key: 'main', data: asking }] });
  return isOpen && <ActionSheet navigation={{ ...screen, pop: () => setIsOpen(false) }} />;
}
test('a question that follows a menu gives the focus back to where it was before both', async () => {
  const field = <HalcyonTextInput key="field" accessibilityLabel="Name" />;
  const { redraw } = await show([field]);
  const input = page.getByLabelText('Name').element() as HTMLElement;
  input.focus();
  await redraw([field, <Menu key="menu" />]);
  await text('Delete').click();
  // The menu row that was pressed no longer exists by now, so the focus can't go back to it and
  // has to go to the field.
  await text('OK').click();
  await expect.poll(() => document.activeElement).toBe(input);
});

test('a sheet has the focus again, where it was, when a screen over it has closed', async () => {
  // The sheet stays mounted throughout and only loses its place in front. Its focus therefore has
  // to be restored by FocusHolder, not by a new mount.
  const screens = (isCovered: boolean, isAsked = false) => [
    <InFrontContext.Provider key="sheet" value={!isCovered}>
      <View>
        <FocusHolder />
        <CtaButton text="Choose a note" onPress={() => {}} />
      </View>
    </InFrontContext.Provider>,
    isCovered && <HalcyonTextInput key="screen" autoFocus accessibilityLabel="Search" />,
    isAsked && <KitModal key="question" accessibilityLabel="Name of the new note" />,
  ];
  const { redraw } = await show(screens(false));
  // Moves the focus from the sheet to its button, so that the sheet has a particular place to
  // return to.
  await userEvent.keyboard('{Tab}');
  // In the second round a dialog opens in the same redraw that closes the screen. The way back to
  // the button must survive this detour.
  for (const isAsked of [false, true]) {
    await redraw(screens(true));
    await expect.element(page.getByLabelText('Search')).toHaveFocus();
    await redraw(screens(false, isAsked));
    if (isAsked) await expect.element(page.getByLabelText('Name of the new note')).toBeInTheDocument();
    await redraw(screens(false));
    await expect.element(page.getByRole('button', { name: 'Choose a note' })).toHaveFocus();
  }
});

// The first tap shows that the button works at all. The second comes in the same moment as the
// sheet's removal, but the sheet had been letting touches through for 310 ms by then, so it is
// meant for the button.
test('a tap counts where something has just gone that had let touches through since it began to leave', async () => {
  const taps = vi.fn();
  const button = <CtaButton key="button" text="Add" onPress={taps} />;
  const sheet = (isInFront: boolean) => (
    <InFrontContext.Provider key="sheet" value={isInFront}>
      <View>
        <FocusHolder />
      </View>
    </InFrontContext.Provider>
  );
  const { redraw } = await show([button]);
  // Takes the place of the touch helper above within this test. Both clicks land on the same
  // point, so a guard that goes by position would notice them.
  const tap = () =>
    text('Add')
      .element()
      .dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1, clientX: 50, clientY: 50 }));
  await wait(310);
  tap();
  await redraw([button, sheet(true)]);
  // No longer in front means that the sheet has begun to leave, although it is still mounted.
  await redraw([button, sheet(false)]);
  await wait(310);
  await redraw([button]);
  tap();
  expect(taps).toHaveBeenCalledTimes(2);
});

test('a question from a button behind a row gives the focus back to the row', async () => {
  // The row and whatever is revealed behind it share one list item, which ties them together once
  // the inner one is gone.
  const row = (buttons: ReactNode) => (
    <View role="listitem">
      <BasicButton key="row" onPress={() => {}}>
        <Text>{'Row'}</Text>
      </BasicButton>
      {buttons}
    </View>
  );
  const { redraw } = await show(row(<HalcyonTextInput key="behind" accessibilityLabel="Behind" />));
  (page.getByLabelText('Behind').element() as HTMLElement).focus();
  showAlert('Delete?');
  await expect.element(text('Delete?')).toBeVisible();
  // The field that had the focus is removed while the question is open, as when a row slides shut
  // again.
  await redraw(row(null));
  await text('OK').click();
  await expect.poll(() => document.activeElement?.textContent).toBe('Row');
});

test('the screen stays upright until the last view that needs it has gone', async () => {
  // Compact in neither direction stands for a tablet. The cast allows leaving out the other
  // traits.
  const traitCollection = { isHorizontalSizeCompact: false, isVerticalSizeCompact: false } as never;
  const screen = (...views: ReactNode[]) => (
    <TraitCollectionContext.Provider value={{ traitCollection }}>{views}</TraitCollectionContext.Provider>
  );
  // On a tablet this view asks for nothing, so it serves as the state without a lock.
  const free = <PortraitLockedView key="free" disableOnTablets />;
  const { redraw, device } = await show(screen(free));
  expect(device.state.isUpright).toBe(false);
  await redraw(screen(<PortraitLockedView key="below" />, <PortraitLockedView key="above" />));
  // One of two locks is gone. The screen may not turn yet, so the locks have to be counted rather
  // than switched on and off.
  await redraw(screen(<PortraitLockedView key="below" />));
  expect(device.state.isUpright).toBe(true);
  await redraw(screen(free));
  expect(device.state.isUpright).toBe(false);
});

test('a page whose text is long makes room for it', async () => {
  // Repeated until it is too long to fit beside the title and the button without the page giving
  // way.
  const words = 'Everything you write is kept on this device. '.repeat(40);
  // Without an animation, the positions measured below are the final ones.
  await show(
    <FixedContentModalFullScreen1Btn
      visible
      animationType="none"
      headerText="Title"
      renderContent={() => <Text testID="words">{words}</Text>}
      ctaText="Continue"
      onCtaTap={() => {}}
    />,
  );
  const place = (element: Element) => element.getBoundingClientRect();
  const button = page.getByRole('button').element();
  // Rules out that room was made by pushing the title out at the top.
  expect(place(text('Title').element()).top).toBeGreaterThan(0);
  // The text may reach the button but not run under it.
  expect(place(page.getByTestId('words').element()).bottom).toBeLessThanOrEqual(place(button).top);
});

test('a back step closes a card', async () => {
  const cancel = vi.fn();
  const close = vi.fn();
  const { device } = await show(
    <ModalPartialScreen2Btn ctaText="Try it" onCtaTap={() => {}} onCancel={cancel} onClose={close} />,
  );
  // True tells the system that the step has been handled and it shouldn't leave the screen as
  // well.
  expect(device.goBack()).toBe(true);
  // A card that has both callbacks reports the back step as closing, not as cancelling.
  expect([close.mock.calls.length, cancel.mock.calls.length]).toEqual([1, 0]);
});

describe('the action sheet', () => {
  // The fake navigation writes to the same log, so 'pop' lands in order among the entries of the
  // rows.
  const sheet = (data: object[]) => {
    const log: string[] = [];
    const sections = [{ key: 'main', data }];
    const navigation = fakeNavigation({ sections, onDismiss: () => log.push('dismissed') }, log);
    return { log, element: <ActionSheet navigation={navigation} /> };
  };

  test('closes before it acts, or stays for what wants it to', async () => {
    const { log, element } = sheet([
      { key: 1, title: 'Stay', onPress: () => void log.push('stay') },
      { key: 2, title: 'Off', isDisabled: true, isDestructive: true, onPress: () => void log.push('off') },
      {
        key: 3,
        title: 'Go',
        // Runs while the sheet is still open; onDismissAfterPress waits until it has gone.
        onPress: () => void log.push('ready'),
        onDismissAfterPress: () => log.push('go'),
      },
      { key: 4, title: 'Late', onPress: () => void log.push('late') },
    ]);
    await show(element);
    // Two quick clicks are expected to leave one entry in the log.
    await text('Stay').dblClick();
    // Forced, because the browser driver would otherwise wait for the disabled row to become
    // enabled.
    await text('Off').click({ force: true });
    await text('Go').click();
    // Clicked directly in the DOM, right after 'Go', while the sheet is on its way out. A row must
    // not act any more then.
    (text('Late').element() as HTMLElement).click();
    // The whole list is compared, so it also proves that 'off' and 'late' are missing.
    await expect.poll(() => log).toEqual(['stay', 'ready', 'pop', 'dismissed', 'go']);
  });

  test('opens a row in place, and a back step closes it all', async () => {
    const { log, element } = sheet([
      {
        key: 'sort',
        title: 'Sort',
        selectedOption: () => 'By date',
        expandedAreaHeight: () => 80,
        renderExpandedArea: () => <Text>{'Inside'}</Text>,
      },
    ]);
    const { device } = await show(element);
    // Finds the row by its expanded state as well, so a row that doesn't announce it isn't found.
    const row = (expanded: boolean) => page.getByRole('button', { name: 'Sort', expanded });
    await row(false).click();
    await expect.element(row(true)).toBeVisible();
    await expect.element(text('Inside')).toBeVisible();
    // The chosen option is shown while the row is closed and gives way to the opened area.
    expect(text('By date').query()).toBeNull();
    await text('Sort').click();
    await expect.element(text('By date')).toBeVisible();
    // Opening and closing a row didn't close the sheet.
    expect(log).toEqual([]);
    expect(device.goBack()).toBe(true);
    // One step closes the whole sheet, even though it has rows that open by themselves.
    await expect.poll(() => log).toEqual(['pop', 'dismissed']);
  });

  test('shows what a row at the end of a long sheet opens', async () => {
    // Enough rows to put the last one beyond the edge of the sheet.
    const rows = Array.from({ length: 30 }, (_, key) => ({ key, title: `Row ${key}` }));
    const last = { key: 'last', title: 'Last', renderExpandedArea: () => <Text>{'Inside'}</Text> };
    await show(sheet([...rows, { ...last, expandedAreaHeight: () => 90 }]).element);
    await text('Last').click();
    // A ratio of 1 asks for the whole text, so the sheet has to have scrolled after the area had
    // opened.
    await expect.element(text('Inside')).toBeInViewport({ ratio: 1 });
  });
});

test('the text dialog reports its text and starts over; a tap beside it only closes', async () => {
  const onSubmitInput = vi.fn();
  const onCloseDialog = vi.fn();
  const props = { cancelText: 'Cancel', submitText: 'Open', title: 'Name', onSubmitInput, onCloseDialog };
  await show(<TextInputModal isVisible {...props} initValueTextInput="a" isPasswordInput />);
  // Looked up at each use, since the dialog may put a new element there when it starts over.
  const input = () => document.querySelector('input') as HTMLInputElement;
  await expect.poll(() => document.activeElement).toBe(input());
  expect(input().type).toBe('password');
  await page.elementLocator(input()).fill('secret');
  // The label is passed as 'Open' and matching minds the case, so the text itself has been put in
  // capitals. The double click must still report once.
  await text('OPEN').dblClick();
  expect(onSubmitInput.mock.calls).toEqual([['secret']]);
  // The dialog is still visible because nobody hid it, and it shows the initial text again instead
  // of what was submitted.
  await expect.poll(() => input().value).toBe('a');
  await wait(350);
  // A point near the corner is on the backdrop; the default middle would hit the dialog.
  await page.getByTestId('dialog-backdrop').click({ position: { x: 5, y: 5 } });
  // Once in total, so submitting the text didn't count as closing.
  expect(onCloseDialog).toHaveBeenCalledOnce();
  expect(onSubmitInput).toHaveBeenCalledOnce();
});

/**
 * Pop takes the menu off the page, so each press of the button mounts a fresh one.
 */
function ButtonWithMenu({ rows = ['Rename'] }) {
  const [isOpen, setIsOpen] = useState(false);
  const screen = fakeNavigation({
    sections: [{ key: 'main', data: rows.map((title) => ({ key: title, title })) }],
  });
  return (
    <>
      <View style={{ position: 'absolute', top: 10, right: 10 }}>
        <HeaderImageButton
          image={OverflowIcon}
          accessibilityLabel="Options"
          onPress={() => setIsOpen(true)}
        />
      </View>
      {isOpen && <ActionSheet navigation={{ ...screen, pop: () => setIsOpen(false) }} />}
    </>
  );
}
test.each([
  [1024, 'at its button'],
  [390, 'at the lower edge'],
])('in a window of %i points a menu stands %s, also when that has moved', async (width, place) => {
  await page.viewport(width, 768);
  // The size applies to the page that the later tests share, so it has to be put back.
  onTestFinished(() => page.viewport(390, 844));
  await show(
    <TraitCollectionProvider>
      <View style={{ height: 768 }}>
        <ButtonWithMenu />
      </View>
    </TraitCollectionProvider>,
  );
  const button = page.getByRole('button', { name: 'Options' }).element();
  await page.getByRole('button', { name: 'Options' }).click();
  await expect.element(text('Rename')).toBeVisible();
  // The menu counts as standing at its button when its top is within 10 pixels of the button's
  // lower edge and their right edges agree to the pixel.
  const edges = () => {
    const menu = page.getByRole('dialog').element().getBoundingClientRect();
    const { bottom, right } = button.getBoundingClientRect();
    return { isBelow: Math.abs(menu.top - bottom) < 10, endsThere: Math.abs(menu.right - right) < 1 };
  };
  const isThere = place === 'at its button';
  await expect.poll(edges).toMatchObject({ isBelow: isThere, endsThere: isThere });
  // The button hangs at the right edge and moves 60 pixels with it, so a menu that kept its first
  // position would fail the check.
  await page.viewport(width - 60, 768);
  await expect.poll(edges).toMatchObject({ isBelow: isThere, endsThere: isThere });
  // What a narrow window has turned into a sheet stays one, since its button may still move when the window widens.
  await page.viewport(390, 768);
  await expect.poll(edges).toMatchObject({ isBelow: false });
  await page.viewport(width, 768);
  // The state is expected not to change, which polling can't show: it would be content with the
  // first look.
  await wait(100);
  expect(edges()).toMatchObject({ isBelow: false });
});

test('on a wide window a menu covers its button rather than to lack its last rows', async () => {
  // Too low for seven rows below the button, so the menu has to cover it or lose some of them.
  await page.viewport(1024, 400);
  onTestFinished(() => page.viewport(390, 844));
  await show(
    <TraitCollectionProvider>
      <View style={{ height: 400 }}>
        <ButtonWithMenu rows={['1', '2', '3', '4', '5', '6', '7']} />
      </View>
    </TraitCollectionProvider>,
  );
  await page.getByRole('button', { name: 'Options' }).click();
  await expect.element(text('7')).toBeInViewport({ ratio: 1 });
});

test('a menu stays open when its button is tapped twice, and holds nobody up who has left it', async () => {
  await show(<ButtonWithMenu />);
  const button = page.getByRole('button', { name: 'Options' });
  // The second tap falls where the menu has just opened and must not count as a tap beside it.
  await button.dblClick();
  await expect.element(text('Rename')).toBeVisible();
  await wait(350);
  await expect.element(text('Rename')).toBeVisible();
  // Asks for the topmost element at the point, so a layer that still lies over the button gets the
  // tap instead of it, as with a real finger.
  const tap = (x: number, y: number) =>
    document
      .elementFromPoint(x, y)!
      .dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1, clientX: x, clientY: y }));
  const { left, top } = button.element().getBoundingClientRect();
  // Beside the menu, which closes it. The tap on the button follows at once, while the old menu is
  // still leaving.
  tap(50, 300);
  tap(left + 20, top + 20);
  // The old one takes 200 ms to leave.
  await wait(350);
  // By now the old menu is gone, so what is visible must be the one opened by the second tap.
  await expect.element(text('Rename')).toBeVisible();
});
