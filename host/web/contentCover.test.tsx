/*
 * Plays hiding and showing the page, and tells by the element at the centre of the window whether
 * the cover lies over it.
 */
import { afterEach, expect, test } from 'vitest';
import { contentCover } from './contentCover';

const hide = (isHidden: boolean) => {
  // This own property shadows the getter of the prototype, so deleting it after each test brings
  // the real value back.
  Object.defineProperty(document, 'hidden', { configurable: true, value: isHidden });
  document.dispatchEvent(new Event('visibilitychange'));
};
afterEach(() => Reflect.deleteProperty(document, 'hidden'));

test('a secured app is covered when it goes out of sight, until somebody knows who looks at it', () => {
  const atCentre = () => document.elementFromPoint(innerWidth / 2, innerHeight / 2);
  const bare = atCentre();
  const lifecycle = contentCover();
  lifecycle.startLifecycle();
  hide(true);
  expect(atCentre()).toBe(bare);
  // The page is hidden already, so securing it has to cover it without another event.
  lifecycle.setAppSecured(true);
  expect(atCentre()).not.toBe(bare);
  hide(false);
  expect(atCentre()).not.toBe(bare);
  lifecycle.dismissObscuredSnapshot();
  expect(atCentre()).toBe(bare);
  hide(true);
  lifecycle.setAppSecured(false);
  expect(atCentre()).toBe(bare);
});
