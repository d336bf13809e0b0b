/*
 * Checks how a text that is still being fetched reaches the clipboard, with a fake one that
 * forgets the press after a task, and how the service's addresses in a text are translated for the
 * outside and back.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { insideText, outsideText } from './addresses';
import { clipboard } from './clipboard';

const refusal = new DOMException('', 'NotAllowedError');
/** A browser that remembers a press only until the next task, as some do. */
function browser({ takesLateTexts }: { takesLateTexts: boolean }) {
  const copied: string[] = [];
  let isPressed = true;
  setTimeout(() => {
    isPressed = false;
  });
  const write = vi.spyOn(navigator.clipboard, 'write').mockImplementation(async ([item]) => {
    // Refusing here, before the text is awaited, sends setText on to writeText, which gets its
    // turn only when the text has arrived.
    if (!takesLateTexts || !isPressed) throw refusal;
    copied.push(await (await item!.getType('text/plain')).text());
  });
  const writeText = vi.spyOn(navigator.clipboard, 'writeText').mockImplementation(async (text) => {
    if (!isPressed) throw refusal;
    copied.push(text);
  });
  onTestFinished(() => {
    write.mockRestore();
    writeText.mockRestore();
  });
  return copied;
}
const late = (text: string) => new Promise<string>((done) => setTimeout(done, 20, text));

test('a text that comes later is copied, or waits for another press', async () => {
  const copied = browser({ takesLateTexts: true });
  expect(await clipboard.setText(late('link'))).toBe(true);
  expect(copied).toEqual(['link']);

  // The text takes 20 ms and the press is gone by then, so writeText refuses as well and the
  // result is false, not an error.
  const older = browser({ takesLateTexts: false });
  expect(await clipboard.setText(late('link'))).toBe(false);
  expect(older).toEqual([]);
  // A failure of the text itself must reach the caller instead of passing for a refusal.
  await expect(clipboard.setText(Promise.reject(new Error('No link')))).rejects.toThrow('No link');
});

// Null means that the text stays as it is: the host must match as a whole, not merely begin the
// same or turn up in a path.
test.each([
  ['See https://www.quilldex.example/shard/s1/nl/1/a/.', `See ${location.origin}/service/shard/s1/nl/1/a/.`],
  ['https://www.quilldex.example', `${location.origin}/service`],
  ['https://www.quilldex.example.evil.example/a', null],
  ['https://example.org/www.quilldex.example', null],
])('outside, %s is %s', (inside, outside) => {
  expect(outsideText(inside)).toBe(outside ?? inside);
  expect(insideText(outsideText(inside))).toBe(inside);
});
