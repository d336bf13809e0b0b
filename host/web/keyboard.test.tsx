/*
 * Changes the size of the test page, or replaces its visual viewport, to act as a soft keyboard
 * that opens, closes or turns with the device. Heights are compared with what the page had without
 * a keyboard, so the order of the sizes matters. Further tests cover the focus when the keyboard
 * is hidden and shown, and how an external one is noticed.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Emitter } from '../events';
import { keyboard, keyboardHelper, softKeyboard } from './keyboard';

test('the keyboard is up while a field has the focus and the page is lower than usual', async () => {
  const field = document.body.appendChild(document.createElement('input'));
  const keyboard = softKeyboard(true);
  const height = () => keyboard.current.height;
  field.focus();
  await page.viewport(390, 500);
  // The page was 844 high before, and 844 - 500 = 344.
  await expect.poll(height).toBe(344);
  expect(keyboard.current.covers).toBe(0);
  // The phone is turned on its side.
  await page.viewport(844, 210);
  // No height is known for this width yet, so the former width of 390 serves as the full height:
  // 390 - 210 = 180.
  await expect.poll(height).toBe(180);
  await page.viewport(390, 790);
  // The page is still 54 lower than at first, but so small a difference doesn't count as a
  // keyboard.
  await expect.poll(height).toBe(0);

  // Without a field it's the window that was made lower.
  field.remove();
  await page.viewport(390, 400);
  // The keyboard's height is 0 already, so only the window's own height can tell that the change
  // has arrived.
  await expect.poll(() => innerHeight).toBe(400);
  expect(height()).toBe(0);

  // A tablet is turned while no keyboard is open.
  document.body.append(field);
  field.focus();
  const resize = async (width: number, height: number) => {
    // Listens before the size changes, so that the event isn't missed. A call with the present
    // size would wait forever.
    const changed = new Promise((done) => visualViewport!.addEventListener('resize', done, { once: true }));
    await page.viewport(width, height);
    await changed;
  };
  await resize(800, 1130);
  await resize(1280, 650);
  await resize(1280, 300);
  // Counted from the 650 seen at this width after the turn, not from the former width of 800.
  expect(height()).toBe(350);
  // Another one is turned while the keyboard is open, which then closes.
  await resize(820, 1030);
  await resize(1180, 320);
  // Here the turn gives 820 - 320 = 500. At 670 the page is still 150 below that guess, yet the
  // keyboard must count as closed.
  expect(height()).toBe(500);
  await resize(1180, 670);
  expect(height()).toBe(0);
  field.remove();
  await page.viewport(390, 844);
});

test('where the keyboard covers the page, the page and its dialogs end above it', () => {
  const covered = Object.assign(new EventTarget(), { height: innerHeight, offsetTop: 0, scale: 1 });
  const real = vi.spyOn(window, 'visualViewport', 'get').mockReturnValue(covered as never);
  const field = document.body.appendChild(document.createElement('input'));
  const dialog = document.body.appendChild(document.createElement('div'));
  dialog.style.cssText = 'position: fixed; inset: 0';
  document.body.style.minHeight = '0';
  const keyboard = softKeyboard(true);
  const change = (height: number, offsetTop: number, event = 'resize') => {
    // The event is handled before `dispatchEvent` returns, so the dialog can be measured at once.
    Object.assign(covered, { height, offsetTop }).dispatchEvent(new Event(event));
    const { top, bottom } = dialog.getBoundingClientRect();
    return [keyboard.current.height, top, bottom];
  };
  field.focus();
  expect(change(innerHeight - 300, 0)).toEqual([300, 0, innerHeight - 300]);
  // Also if the page has never been this wide without a keyboard.
  expect(softKeyboard(true).current.height).toBe(300);
  // The window may move while the focus is on its way from one field to another.
  field.blur();
  change(innerHeight - 300, 20, 'scroll');
  field.focus();
  // The visible part starts at 40 and is 300 lower than the window, so it ends at `innerHeight` -
  // 300 + 40.
  expect(change(innerHeight - 300, 40, 'scroll')).toEqual([300, 40, innerHeight - 260]);
  expect(change(innerHeight, 0)).toEqual([0, 0, innerHeight]);
  real.mockRestore();
  for (const element of [field, dialog]) element.remove();
});

test('a hidden keyboard comes back where it was', () => {
  const field = document.body.appendChild(document.createElement('input'));
  field.value = 'ab';
  field.focus();
  field.setSelectionRange(1, 1);
  const helper = keyboardHelper();
  helper.hideKeyboard();
  expect(document.activeElement).toBe(document.body);
  helper.showKeyboard();
  expect([document.activeElement, field.selectionStart]).toEqual([field, 1]);
  // Unlike hiding, this forgets the field, so showing the keyboard has nothing to return to.
  helper.clearViewFocus();
  helper.showKeyboard();
  expect(document.activeElement).toBe(document.body);
  field.remove();
});

test('a touch screen has an external keyboard as soon as somebody types on one', async () => {
  const pointer = vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: false } as MediaQueryList);
  const device = keyboard(new Emitter());
  // The real function is back before `isExternal` is called, so the kind of pointer has to be read
  // while the keyboard is made.
  pointer.mockRestore();
  expect(device.isExternal()).toBe(false);
  await userEvent.keyboard('a');
  expect(device.isExternal()).toBe(true);
});
