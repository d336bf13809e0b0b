/** What the page in a frame says of a finger on it; x and y count from the frame's own corner. */
interface FrameTouch {
  touch: 'touchstart' | 'touchmove' | 'touchend' | 'touchcancel';
  x: number;
  y: number;
}
const kinds: readonly unknown[] = ['touchstart', 'touchmove', 'touchend', 'touchcancel'];
const isFrameTouch = (data: unknown): data is FrameTouch =>
  typeof data === 'object' && data !== null && 'touch' in data && kinds.includes(data.touch);

/**
 * A browser keeps touches in a frame from the page around it. What the frame's page tells of them happens here once more, on
 * the frame itself, so that the app notices them like any other. Returns how to stop.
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
