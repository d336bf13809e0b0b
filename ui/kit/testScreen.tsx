/*
 * Sets up browser tests of controls: `show` installs a fake device and renders inside the
 * providers and overlays, `listen` records live announcements, and `drag` sends touch events. Call
 * `show` before `listen`, which needs a live region in the document.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { type RenderResult, render } from 'vitest-browser-react';
import { testHost } from '../base/testHost';
import {
  AlertContainer,
  OrbletContainer,
  OrbletProvider,
  type RouteParams,
  setHost,
  type ThemeName,
  ThemeProvider,
  ToastOverScreens,
  ToastPresenter,
  ToastProvider,
  TooltipContainer,
  TooltipProvider,
} from '.';
import { FakeScreen } from './testNavigation';

interface Shown extends RenderResult {
  device: ReturnType<typeof testHost>;
  /** What the screen's navigation was asked to do. */
  log: string[];
  /**
   * Replaces the content inside the same frame, so the providers keep their state and the log goes
   * on.
   */
  redraw(next: ReactNode): Promise<void>;
}

/** Draws a control as the app does, with every overlay mounted, on a device that the test steers. */
export async function show(
  children: ReactNode,
  { os, params, theme = 'Light' }: { os?: 'android' | 'ios'; params?: RouteParams; theme?: ThemeName } = {},
): Promise<Shown> {
  const device = testHost(os);
  // Has to come before rendering, so that the first render already finds this device.
  setHost(device.host);
  const log: string[] = [];
  const frame = (content: ReactNode) => (
    <ThemeProvider themeName={theme}>
      <ToastProvider>
        <OrbletProvider>
          <TooltipProvider>
            <FakeScreen params={params} log={log}>
              <View style={{ width: 390, height: 800 }}>
                <ToastPresenter enabled isOverModal={false}>
                  {content}
                </ToastPresenter>
                <TooltipContainer />
                <OrbletContainer />
                <ToastOverScreens />
                <AlertContainer />
              </View>
            </FakeScreen>
          </TooltipProvider>
        </OrbletProvider>
      </ToastProvider>
    </ThemeProvider>
  );
  const screen = await render(frame(children));
  return { ...screen, device, log, redraw: async (next) => void (await screen.rerender(frame(next))) };
}

/** Collects what screen readers say from now on without being asked. */
export function listen(): string[] {
  const heard: string[] = [];
  // Changed text is read from the node itself, new elements from what was added. Removals add
  // nothing.
  const hear = (changes: MutationRecord[]) => {
    for (const { type, target, addedNodes } of changes)
      for (const { textContent } of type === 'characterData' ? [target] : addedNodes)
        heard.push(textContent!);
  };
  // Watches the first polite region in the document; a missing one makes `observe` throw. Changes
  // arrive shortly after they happen, so wait a moment before reading the list.
  const place = document.querySelector('[aria-live=polite]')!;
  new MutationObserver(hear).observe(place, { subtree: true, childList: true, characterData: true });
  return heard;
}

/** Moves a finger over the view through the given distances from where it went down. The system may take it away. */
export async function drag(
  view: Element,
  path: readonly (readonly [x: number, y: number])[],
  pause = 16,
  end: 'touchend' | 'touchcancel' = 'touchend',
) {
  const box = view.getBoundingClientRect();
  // Distances count from the start, 5 pixels inside the view's corner, not from the previous step:
  // a path of [0, 10], [0, 30] ends 35 below the top edge. The box is measured once, so a view
  // that moves along doesn't shift the finger.
  const at = (x: number, y: number) =>
    new Touch({
      identifier: 1,
      target: view,
      pageX: box.left + 5 + x,
      pageY: box.top + 5 + y,
      clientX: box.left + 5 + x,
      clientY: box.top + 5 + y,
    });
  // When the finger lifts, `touches` is empty as in a real browser, while `changedTouches` still
  // tells where it was.
  const send = (type: string, touch: Touch) =>
    view.dispatchEvent(
      new TouchEvent(type, {
        bubbles: true,
        cancelable: true,
        touches: type === end ? [] : [touch],
        changedTouches: [touch],
      }),
    );
  // Remembered for the end event, which happens where the last move was. An empty path gives a
  // touch without movement.
  let last = at(0, 0);
  send('touchstart', last);
  for (const [x, y] of path) {
    // The pause comes before each move, so 3 steps at the default 16 take at least 48
    // milliseconds; a longer pause makes a slower drag.
    await new Promise((resolve) => setTimeout(resolve, pause));
    last = at(x, y);
    send('touchmove', last);
  }
  send(end, last);
}

export const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
