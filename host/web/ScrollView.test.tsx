/*
 * Checks in a real browser that a finger's scroll takes the focus from a field while the browser's
 * own scroll doesn't, and that a horizontal list in a right-to-left page reports positive
 * distances from its right edge.
 */
import { createRef } from 'react';
import { ScrollView, TextInput } from 'react-native';
import { expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';

test('a finger that scrolls hides the keyboard, the browser that shows the touched field doesn’t', async () => {
  const { getByPlaceholder, container } = await render(
    <ScrollView keyboardDismissMode="on-drag" style={{ height: 100 }}>
      <TextInput placeholder="Name" style={{ marginTop: 500 }} />
    </ScrollView>,
  );
  const field = getByPlaceholder('Name').element() as HTMLElement;
  const list = container.firstElementChild!;
  field.focus({ preventScroll: true });
  field.scrollIntoView();
  // The pause after the event leaves time for a late dismissal, which the next check would
  // otherwise miss.
  await new Promise((done) => list.addEventListener('scroll', () => setTimeout(done, 150), { once: true }));
  expect(document.activeElement).toBe(field);
  // It comes from the list, not from the focused field. A move that starts on the field itself
  // would leave the keyboard open.
  list.dispatchEvent(new TouchEvent('touchmove', { bubbles: true }));
  expect(document.activeElement).toBe(document.body);
});

test('where lines run to the left, places are counted from the right', async () => {
  document.dir = 'rtl';
  onTestFinished(() => {
    document.dir = '';
  });
  const scroller = createRef<ScrollView>();
  const onScroll = vi.fn();
  await render(
    <ScrollView
      ref={scroller}
      horizontal
      scrollEventThrottle={1}
      onScroll={({ nativeEvent }) => onScroll(nativeEvent.contentOffset.x, nativeEvent.contentSize.width)}
      style={{ width: 100 }}
    >
      <TextInput accessibilityLabel="first" style={{ width: 300 }} />
      <TextInput style={{ width: 300 }} />
    </ScrollView>,
  );
  scroller.current!.scrollTo({ x: 120, animated: false });
  await expect.poll(() => onScroll.mock.lastCall).toEqual([120, 600]);
  const [view, first] = [
    scroller.current as unknown as Element,
    document.querySelector('[aria-label=first]')!,
  ];
  expect(first.getBoundingClientRect().right - view.getBoundingClientRect().right).toBe(120);
  // Two fields of 300 make 600, of which 100 are visible. The call asks for 600, and the browser
  // stops at 500.
  scroller.current!.scrollToEnd({ animated: false });
  await expect.poll(() => onScroll.mock.lastCall).toEqual([500, 600]);
});
