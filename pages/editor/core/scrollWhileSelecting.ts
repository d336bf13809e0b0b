import { Plugin } from 'prosemirror-state';

const STEP_MS = 16;
const LEAST_STEP_PX = 4;
/** A click may move as much, also for the view. */
const CLICK_PX = 8;

/**
 * While somebody selects with the mouse, the view follows it by itself, which keeps the browser from scrolling. So the note is
 * scrolled here as long as the mouse is held at the edge of the window or beyond it: the further away, the faster.
 */
export function scrollWhileSelecting(): Plugin {
  let isStepping = false;
  return new Plugin({
    props: {
      // The view would go on to the end of the line or picture, and might come back from a large one.
      handleScrollToSelection: () => isStepping,
      handleDOMEvents: {
        mousedown(view, pressed) {
          // Cells are selected in another way.
          if (pressed.button !== 0 || (pressed.target as Element).closest('td, th')) return false;
          let [x, y] = [0, 0];
          const beyond = () => Math.min(0, y - 1) + Math.max(0, y + 2 - innerHeight);
          const isBeyond = () => beyond() !== 0 || x < 1 || x + 2 > innerWidth;
          const step = () => {
            if (!isBeyond()) return;
            scrollBy(0, Math.sign(beyond()) * LEAST_STEP_PX + Math.trunc(beyond() / 4));
            const { left, right, top, bottom } = view.dom.getBoundingClientRect();
            const clientX = Math.max(left, Math.min(x, right - 1));
            const clientY = Math.max(0, top, Math.min(y, bottom - 1, innerHeight - 1));
            isStepping = true;
            document.dispatchEvent(new MouseEvent('mousemove', { clientX, clientY, buttons: 1 }));
            isStepping = false;
          };
          let timer: number | undefined;
          const released = new AbortController();
          const end = () => {
            clearInterval(timer);
            released.abort();
          };
          const follow = ({ buttons, pointerId, clientX, clientY }: PointerEvent) => {
            [x, y] = [clientX, clientY];
            if (!buttons) return end();
            timer ??= window.setInterval(step, STEP_MS);
            const isFar = Math.hypot(x - pressed.clientX, y - pressed.clientY) > CLICK_PX;
            if (pressed.defaultPrevented && (isFar || isBeyond()))
              // The view has kept the press from the browser, which then tells a frame nothing of the mouse beyond it. On the root,
              // the release is no click on the text, which would move the caret.
              document.documentElement.setPointerCapture(pointerId);
          };
          document.addEventListener('pointermove', follow, released);
          // The browser goes on by itself when something is dragged. A tap of a finger is told as a press only once it has ended.
          for (const type of ['mouseup', 'pointercancel']) document.addEventListener(type, end, released);
          return false;
        },
      },
    },
  });
}
