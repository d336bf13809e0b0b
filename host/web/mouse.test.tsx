/*
 * Tries out `listenToMouse` in a real browser, partly with a real pointer and partly with events
 * made here. Its listeners are never removed, so those of earlier tests still run in later ones,
 * and the results must hold with several sets of them.
 */
import { ScrollView, View } from 'react-native';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { listenToMouse } from './mouse';

test('the wheel moves the column, also from beside it and over its cards, and a bar to the side until it ends', async () => {
  listenToMouse();
  const row = (testID: string) => (
    <ScrollView testID={testID} horizontal style={{ height: 100, flexGrow: 0 }}>
      <View style={{ width: 690 }} />
    </ScrollView>
  );
  await render(
    <View testID="window" style={{ width: 390, height: 400 }}>
      {row('bar')}
      <ScrollView testID="column" style={{ width: 200, alignSelf: 'center' }}>
        {row('cards')}
        <View style={{ height: 1000 }} />
      </ScrollView>
    </View>,
  );
  const element = (id: string) => page.getByTestId(id).element();
  const [column, cards, bar] = [element('column'), element('cards'), element('bar')];
  // An event made by a script scrolls nothing by itself, so what moves was moved by listeners.
  // They run before `dispatchEvent` returns, so the result can be read at once. The height of 200
  // lies within the column, which begins below the bar of 100.
  const turn = (on: Element) => {
    const event = new WheelEvent('wheel', { deltaY: 200, bubbles: true, cancelable: true, clientY: 200 });
    on.dispatchEvent(event);
    return event.defaultPrevented;
  };
  turn(element('window'));
  expect(column.scrollTop).toBe(200);
  // The browser then moves what is around them.
  expect([turn(cards), cards.scrollLeft]).toEqual([false, 0]);

  expect([turn(bar), bar.scrollLeft]).toEqual([true, 200]);
  // The bar is 690 wide in a window of 390, so it ends at 300, not at 400. The turn after that
  // moves nothing but is still held back, as it comes within the pause.
  expect([turn(bar), bar.scrollLeft]).toEqual([true, 300]);
  expect([turn(bar), column.scrollTop]).toEqual([true, 200]);
  // Longer than the 300 ms of `WHEEL_PAUSE_MS`, so the bar at its end gives up the wheel and the
  // column goes from 200 to 400.
  await new Promise((done) => setTimeout(done, 350));
  expect([turn(bar), column.scrollTop]).toEqual([false, 400]);

  // As a screen is under the card that has been opened over it.
  column.ariaHidden = 'true';
  turn(element('window'));
  expect(column.scrollTop).toBe(400);
});

test('rows to choose from answer the pointer as buttons do, and the circles that show a state don’t', async () => {
  listenToMouse();
  await render(
    <View>
      <View role="button" testID="button" style={{ height: 40 }} />
      <View role="menuitem" testID="menuitem" style={{ height: 40 }} />
      <View role="radio" testID="radio" style={{ height: 40 }} />
      <View role="checkbox" aria-label="Buy tea" testID="circle" style={{ height: 40 }} />
    </View>,
  );
  const isShaded = async (id: string) => {
    await userEvent.hover(page.getByTestId(id));
    return getComputedStyle(page.getByTestId(id).element()).backgroundImage !== 'none';
  };
  const shaded = [];
  // One after another, since there is a single pointer. The circle stays out because it has an
  // `aria-label`.
  for (const id of ['button', 'menuitem', 'radio', 'circle']) if (await isShaded(id)) shaded.push(id);
  expect(shaded).toEqual(['button', 'menuitem', 'radio']);
});

test('a button that is only a picture tells its name, and a dropped file doesn’t replace the app', async () => {
  listenToMouse();
  await render(
    <View>
      <View role="button" aria-label="Share" testID="share" style={{ width: 40, height: 40 }} />
    </View>,
  );
  const button = page.getByTestId('share');
  await userEvent.hover(button);
  expect(button.element().getAttribute('title')).toBe('Share');

  // With a file added, `types` includes 'Files', without which the drop would be left alone.
  const dataTransfer = new DataTransfer();
  dataTransfer.items.add(new File(['x'], 'photo.png'));
  const drop = new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true });
  button.element().dispatchEvent(drop);
  expect(drop.defaultPrevented).toBe(true);
});

test('what is dragged over an open note is let go there, as soon as the mouse is back', () => {
  listenToMouse();
  const heard: string[] = [];
  for (const kind of ['mousedown', 'mouseup']) document.addEventListener(kind, () => heard.push(kind));
  const send = (kind: string, buttons: number) =>
    document.body.dispatchEvent(new MouseEvent(kind, { bubbles: true, buttons }));
  send('mousedown', 1);
  send('mousemove', 1);
  expect(heard).toEqual(['mousedown']);
  send('mousemove', 0);
  send('mousemove', 0);
  // The `mouseup` that is made also reaches the listeners of the earlier tests and clears their
  // `isHeld`. So one is heard, however many sets are listening, and the second move adds none.
  expect(heard).toEqual(['mousedown', 'mouseup']);
});
