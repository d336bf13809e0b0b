/** A touch in a frame, as its page reports it. x and y are relative to the frame. */
interface FrameTouch {
  touch: 'touchstart' | 'touchmove' | 'touchend' | 'touchcancel';
  x: number;
  y: number;
}
const kinds: readonly unknown[] = ['touchstart', 'touchmove', 'touchend', 'touchcancel'];
const isFrameTouch = (data: unknown): data is FrameTouch =>
  typeof data === 'object' && data !== null && 'touch' in data && kinds.includes(data.touch);

/**
 * Browsers don't tell a page about touches in its frames. So the frame's page reports them, and they are repeated here on
 * the frame itself, where the app notices them like any other. Returns a function that stops this.
 */
export function hearTouches(frame: HTMLIFrameElement): () => void {
  const hear = ({ source, data }: MessageEvent<unknown>) => {
    if (source !== frame.contentWindow || !isFrameTouch(data) || typeof Touch === 'undefined') return;
    const { left, top } = frame.getBoundingClientRect();
    const [clientX, clientY] = [left + Number(data.x), top + Number(data.y)];
    const at = { clientX, clientY, pageX: clientX, pageY: clientY, screenX: clientX, screenY: clientY };
    const finger = new Touch({ identifier: 0, target: frame, ...at });
    const isDown = data.touch === 'touchstart' || data.touch === 'touchmove';
    const touches = isDown ? [finger] : [];
    frame.dispatchEvent(
      new TouchEvent(data.touch, {
        bubbles: true,
        cancelable: true,
        touches,
        targetTouches: touches,
        changedTouches: [finger],
      }),
    );
  };
  window.addEventListener('message', hear);
  return () => window.removeEventListener('message', hear);
}
