import { afterEach, expect, test, vi } from 'vitest';
import { steadyTaps } from './steadyTaps';

afterEach(() => vi.restoreAllMocks());

test('a tap counts once on a tablet’s two screens, though the keyboard has moved the button away', () => {
  const screens = [document.createElement('div'), document.createElement('div')];
  const button = document.createElement('button');
  button.style.cssText = 'position:fixed;top:100px;left:0;width:100px;height:50px';
  screens[0]!.append(button);
  document.body.append(...screens);
  const press = vi.fn();
  button.onclick = press;
  const ends = screens.map(steadyTaps);
  const touch = (type: string, touches: 'touches' | 'changedTouches') => {
    const finger = new Touch({ identifier: 1, target: button, clientX: 50, clientY: 120 });
    button.dispatchEvent(
      new TouchEvent(type, {
        [touches]: [finger],
        changedTouches: [finger],
        bubbles: true,
        cancelable: true,
      }),
    );
  };
  touch('touchstart', 'touches');
  button.style.top = '300px';
  vi.spyOn(window, 'innerHeight', 'get').mockReturnValue(400);
  touch('touchend', 'changedTouches');
  expect(press).toHaveBeenCalledOnce();
  for (const end of ends) end();
  for (const screen of screens) screen.remove();
});
