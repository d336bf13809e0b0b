import { ScrollView, TextInput } from 'react-native';
import { expect, test } from 'vitest';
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
  await new Promise((done) => list.addEventListener('scroll', () => setTimeout(done, 150), { once: true }));
  expect(document.activeElement).toBe(field);
  list.dispatchEvent(new TouchEvent('touchmove', { bubbles: true }));
  expect(document.activeElement).toBe(document.body);
});
