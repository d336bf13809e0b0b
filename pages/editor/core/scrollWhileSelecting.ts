import { Plugin } from 'prosemirror-state';

const STEP_MS = 16;
const LEAST_STEP_PX = 4;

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
        mousedown(view, { button, target, clientX: x, clientY: y }) {
          // Cells are selected in another way.
          if (button !== 0 || (target as Element).closest('td, th')) return false;
          const step = () => {
            const beyond = Math.min(0, y - 1) + Math.max(0, y + 2 - innerHeight);
            if (!beyond) return;
            scrollBy(0, Math.sign(beyond) * LEAST_STEP_PX + Math.trunc(beyond / 4));
            const { left, right, top, bottom } = view.dom.getBoundingClientRect();
            const clientX = Math.max(left, Math.min(x, right - 1));
            const clientY = Math.max(0, top, Math.min(y, bottom - 1, innerHeight - 1));
            isStepping = true;
            document.dispatchEvent(new MouseEvent('mousemove', { clientX, clientY, buttons: 1 }));
            isStepping = false;
          };
          const timer = setInterval(step, STEP_MS);
          const released = new AbortController();
          const follow = (event: MouseEvent) => {
            if (isStepping) return;
            ({ clientX: x, clientY: y } = event);
            if (event.type === 'mousemove' && event.buttons) return;
            clearInterval(timer);
            released.abort();
          };
          for (const type of ['mousemove', 'mouseup', 'dragstart'] as const)
            document.addEventListener(type, follow, released);
          return false;
        },
      },
    },
  });
}
