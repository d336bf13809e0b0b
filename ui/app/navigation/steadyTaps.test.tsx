/*
 * Sends touches to one fixed point and counts the presses that steadyTaps makes. A shared helper
 * builds the screens, starts steadyTaps on them and returns what a test needs to move the button
 * and touch the page. Scripted touches cause no click of the browser's own, so a counted press
 * comes from the redirect.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { steadyTaps } from './steadyTaps';

afterEach(() => vi.restoreAllMocks());

/** Screens, the first of which has a button at the left edge. */
function screensWithButton(count: number) {
  const screens = Array.from({ length: count }, () => document.createElement('div'));
  const button = document.createElement('button');
  button.style.cssText = 'position:fixed;top:100px;left:0;width:100px;height:50px';
  screens[0]!.append(button);
  document.body.append(...screens);
  const press = vi.fn();
  button.onclick = press;
  // Each call adds its own listeners to the window, so with two screens both handle the same
  // touch. The second stops at `defaultPrevented`, which needs the touch to be cancelable.
  const ends = screens.map(steadyTaps);
  onTestFinished(() => {
    for (const end of ends) end();
    for (const screen of screens) screen.remove();
  });
  const touch = (type: string, touches: 'touches' | 'changedTouches') => {
    const target = document.elementFromPoint(50, 120)!;
    const finger = new Touch({ identifier: 1, target, clientX: 50, clientY: 120 });
    target.dispatchEvent(
      new TouchEvent(type, {
        [touches]: [finger],
        changedTouches: [finger],
        bubbles: true,
        cancelable: true,
      }),
    );
  };
  return { screen: screens[0]!, button, press, touch };
}

test('a tap counts once on a tablet’s two screens, though the keyboard has moved the button away', () => {
  const { button, press, touch } = screensWithButton(2);
  touch('touchstart', 'touches');
  button.style.top = '300px';
  vi.spyOn(window, 'innerHeight', 'get').mockReturnValue(400);
  touch('touchend', 'changedTouches');
  expect(press).toHaveBeenCalledOnce();
});

test.each([
  ['what will lie there', 'while a screen slides in', 0, 1],
  ['what is seen there', 'when the slide has stalled', 1000, 0],
])('a tap counts for %s %s', (_, _when, ago, presses) => {
  // Must come before steadyTaps reads its start time. Events keep the real clock, so with 1000 the
  // slide seems past its 400 ms.
  vi.spyOn(performance, 'now').mockReturnValue(performance.now() - ago);
  const { screen, press, touch } = screensWithButton(1);
  screen.style.transform = 'translateX(200px)';
  touch('touchstart', 'touches');
  touch('touchend', 'changedTouches');
  expect(press).toHaveBeenCalledTimes(presses);
});

test('a tap on what is gone by then counts for what contained it, never for a button that has come there', () => {
  const { screen, button, press, touch } = screensWithButton(1);
  screen.style.transform = 'translateX(200px)';
  const place = document.createElement('div');
  // The clone copies the inline style but not `onclick`, so it covers the button without counting
  // as it.
  const cover = button.cloneNode() as HTMLElement;
  place.append(cover);
  screen.append(place);
  const tapped = vi.fn();
  place.onclick = tapped;
  touch('touchstart', 'touches');
  cover.remove();
  touch('touchend', 'changedTouches');
  expect(tapped).toHaveBeenCalledOnce();
  expect(press).not.toHaveBeenCalled();
});

test('after a stall a tap counts for what was seen, though the screen has moved on since', async () => {
  const now = performance.now();
  const clock = vi.spyOn(performance, 'now').mockReturnValue(now - 1000);
  const { screen, press, touch } = screensWithButton(1);
  const moveTo = async (x: number) => {
    screen.style.transform = `translateX(${x}px)`;
    // Lets the mutation observer run, so that each step is recorded with the clock's time at that
    // moment.
    await Promise.resolve();
  };
  await moveTo(300);
  await moveTo(10);
  clock.mockReturnValue(now + 1000);
  // Recorded as later than the touch, with 10px as the position before. Undoing it puts the button
  // at about 10 to 110px, under the finger at 50.
  await moveTo(200);
  touch('touchstart', 'touches');
  touch('touchend', 'changedTouches');
  expect(press).toHaveBeenCalledOnce();
  expect(screen.style.transform).toBe('translateX(200px)');
});
