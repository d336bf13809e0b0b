/*
 * Types into a real browser page while the field for the text is still missing, then draws the
 * field, or offers another taker, and checks who got which letters. A press or `expectTyping`
 * usually opens the wait, and `redraw` brings the field, whose focus fetches what waits. What
 * waits is kept in variables of the module, not of a component, so it outlives each redraw and is
 * shared by all tests here.
 */
import { Pressable, ScrollView, View } from 'react-native';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { InFrontContext, onEscape } from '../base/back';
import {
  CtaButton,
  claimTyping,
  expectTyping,
  FocusHolder,
  giveTyping,
  HalcyonTextInput,
  keepShortcuts,
} from '.';
import { arrowKeys } from './arrowKeys';
import { show, wait } from './testScreen';

// Some tests leave `performance.now` or `navigator.platform` replaced; without this, the next one
// would run on a stopped clock or another platform.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * The fixed key keeps this button mounted when a redraw adds a field beside it. Its press does
 * nothing: the click alone starts the wait.
 */
const opener = <CtaButton key="opener" text="Open" onPress={() => {}} />;
/**
 * With `autoFocus`, mounting the field gives it the focus, and that is what makes it fetch the
 * waiting text.
 */
const field = (autoFocus: boolean) => (
  <HalcyonTextInput key="field" accessibilityLabel="Name" autoFocus={autoFocus} />
);
/**
 * Reads the value once, without retrying. Where the text may arrive a moment later, wrap it in
 * `expect.poll`.
 */
const textIn = (name: string) => (page.getByLabelText(name).element() as HTMLInputElement).value;

test('what is typed while a field is on its way comes into it, in front of all that follows', async () => {
  const { redraw } = await show([opener]);
  await page.getByText('Open').click();
  // Ctrl+Backspace takes back a whole word and Backspace one letter: "an old " becomes "an ", and
  // "ovx" becomes "ov". The field starts with "an ov", and "en" is then typed straight into it.
  await userEvent.keyboard('an old {Control>}{Backspace}{/Control}ovx{Backspace}');
  await redraw([opener, field(true)]);
  await userEvent.keyboard('en');
  expect(textIn('Name')).toBe('an oven');
});

test('Enter sends what was typed before its field was there, but nothing by itself', async () => {
  const sent: string[] = [];
  const form = (
    <HalcyonTextInput key="field" autoFocus onSubmitEditing={(event) => sent.push(event.nativeEvent.text)} />
  );
  // Only the first form is sent: the second has no text before its Enter, and in the third a
  // letter follows the Enter.
  for (const keys of ['secret1{Enter}', '{Enter}', 'secret{Enter}2']) {
    const { redraw, unmount } = await show([opener]);
    await page.getByText('Open').click();
    await userEvent.keyboard(keys);
    await redraw([opener, form]);
    // The Enter is passed on from a timer after the field is filled, so a form that is wrongly
    // sent needs this time to show up.
    await wait(50);
    await unmount();
  }
  expect(sent).toEqual(['secret1']);
});

test('a field that takes longer than any should gets all that is typed until then', async () => {
  const { redraw } = await show(null);
  const now = vi.spyOn(performance, 'now');
  const start = performance.now();
  document.body.click();
  // The four keys come at 0, 6, 12 and 18 seconds of a clock set by hand, so each is 6 seconds
  // after the one before.
  for (const [at, key] of [...'milk'].entries()) {
    now.mockReturnValue(start + at * 6000);
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
  }
  await redraw(field(true));
  await expect.poll(() => textIn('Name')).toBe('milk');
  now.mockRestore();
});

test('what is typed into a sheet that is on its way out belongs to what lies under it', async () => {
  const sheet = (isInFront: boolean) => (
    <InFrontContext.Provider key="sheet" value={isInFront}>
      <View>
        <FocusHolder />
        <HalcyonTextInput accessibilityLabel="In the sheet" />
      </View>
    </InFrontContext.Provider>
  );
  const { redraw } = await show([field(false)]);
  await page.getByLabelText('Name').click();
  await redraw([field(false), sheet(true)]);
  await page.getByLabelText('In the sheet').click();
  await userEvent.keyboard('a{Escape}');
  // The sheet is still drawn, but no longer in front. The next letters have to wait instead of
  // going into its field, though that was the last to be clicked.
  await redraw([field(false), sheet(false)]);
  await userEvent.keyboard('b c');
  // Has to be read before the next redraw, which removes this field.
  expect(textIn('In the sheet')).toBe('a');
  await redraw([field(false)]);
  await expect.poll(() => textIn('Name')).toBe('b c');
});

test('Space presses nothing in a menu that Escape has just closed', async () => {
  const choose = vi.fn();
  const menu = (
    <View key="menu" aria-modal>
      <CtaButton text="Delete" onPress={choose} />
    </View>
  );
  const { redraw } = await show([menu]);
  const end = onEscape(() => true);
  // Focused by script, as a click would already call `choose`.
  (page.getByRole('button').element() as HTMLElement).focus();
  // The button is still on the page when Space comes, and a browser presses a focused button with
  // Space. The space has to wait as a letter instead.
  await userEvent.keyboard('{Escape} on');
  end();
  await redraw([field(true)]);
  await expect.poll(() => textIn('Name')).toBe(' on');
  expect(choose).not.toHaveBeenCalled();
});

test('letters for which nothing has opened go nowhere after the next press', async () => {
  const write = vi.fn();
  const { redraw } = await show([opener]);
  await page.getByText('Open').click();
  await userEvent.keyboard('lost');
  // The second press drops "lost". After it, both possible takers are offered, a page and a field,
  // and neither may get anything.
  await page.getByText('Open').click();
  giveTyping({ write, press() {}, paste() {} });
  await redraw([opener, field(true)]);
  expect([textIn('Name'), write.mock.calls]).toEqual(['', []]);
});

// With a tabindex of -1 the element can hold the focus but doesn't count as a button, so Enter
// there is a line end to keep and not a press.
test('a line ends also where a touch beside a menu has left the focus', async () => {
  const { redraw } = await show([
    <Pressable key="beside" testID="beside" tabIndex={-1} style={{ height: 50 }} onPress={() => {}} />,
  ]);
  await page.getByTestId('beside').click();
  await userEvent.keyboard('a{Enter}b');
  await redraw([<HalcyonTextInput key="field" multiline autoFocus accessibilityLabel="Text" />]);
  await expect.poll(() => textIn('Text')).toBe('a\nb');
});

test.each(['x{ArrowDown}{Enter}', '{ArrowDown}x{Enter}', '{Tab}x{Enter}', '{Tab}x '])(
  'a letter that meant nothing to a menu keeps nobody from choosing in it: %s',
  async (keys) => {
    const choose = vi.fn();
    const items = ['First', 'Second'].map((text) => <CtaButton key={text} text={text} onPress={choose} />);
    await show([
      <View key="menu" {...arrowKeys}>
        {items}
      </View>,
    ]);
    await page.getByText('First').click();
    // The click on the first item has called it already; only presses by key should count. Both
    // items share the mock, so it doesn't matter which of them is chosen.
    choose.mockClear();
    await userEvent.keyboard(keys);
    expect(choose).toHaveBeenCalledOnce();
  },
);

test('Space scrolls right after a press, too', async () => {
  await show([
    opener,
    <ScrollView key="list" testID="list" style={{ height: 200 }}>
      <View style={{ height: 2000 }} />
    </ScrollView>,
  ]);
  await page.getByText('Open').click();
  await page.getByTestId('list').click();
  await userEvent.keyboard('  ');
  // One Space scrolls by a little less than the visible height of 200, so passing 200 takes both.
  await expect.poll(() => page.getByTestId('list').element().scrollTop).toBeGreaterThan(200);
});

test('a page in a frame gets them once it has the focus, and those that come late, too', async () => {
  const taken: string[] = [];
  const end = keepShortcuts(({ key, ctrlKey }) => ctrlKey && key === 'b');
  await show([opener]);
  const frame = document.createElement('iframe');
  document.body.append(frame);
  await page.getByText('Open').click();
  // Backspace removes the x, Ctrl+B waits because `keepShortcuts` names it, and Ctrl+Q is not
  // kept. What remains is a, Ctrl+B and b, in the order typed.
  await userEvent.keyboard('ax{Backspace}{Control>}bq{/Control}b');
  giveTyping({
    write: (text) => taken.push(text),
    press: ({ key }) => taken.push(`Ctrl+${key}`),
    paste: (files) => taken.push(...files.map(({ name }) => name)),
  });
  // Offering a page isn't enough: the frame doesn't have the focus yet.
  expect(taken).toEqual([]);
  frame.focus();
  await expect.poll(() => taken).toEqual(['a', 'Ctrl+b', 'b']);
  // Sent to the frame element in this document, as a key that arrives here although the frame has
  // the focus already. It is handed on during the dispatch, so no polling is needed.
  frame.dispatchEvent(new KeyboardEvent('keydown', { key: 'c', bubbles: true }));
  expect(taken).toEqual(['a', 'Ctrl+b', 'b', 'c']);
  frame.remove();
  // The shortcuts are kept in a module variable and would otherwise still hold in the next tests.
  end();
});

test('what is asked for gets the next letters, whatever has the focus and is pressed meanwhile', async () => {
  const { redraw } = await show([opener, <HalcyonTextInput key="old" accessibilityLabel="Old" />]);
  await page.getByLabelText('Old').click();
  // Takes the focus from the old field, so "li" doesn't land there. Unlike after a mere press, the
  // click that follows doesn't drop what waits.
  expectTyping();
  await userEvent.keyboard('li');
  await page.getByText('Open').click();
  await userEvent.keyboard('nk');
  await redraw([opener, field(true)]);
  await expect.poll(() => textIn('Name')).toBe('link');
});

// On a Mac, Alt+@ is a sign and waits behind the a. Elsewhere Alt makes it a command, which isn't
// kept, so only the a arrives.
test.each([
  ['MacIntel', 'a@'],
  ['Linux x86_64', 'a'],
])('signs that are typed with Alt wait where Alt types them: %s', async (platform, text) => {
  vi.spyOn(navigator, 'platform', 'get').mockReturnValue(platform);
  const { redraw } = await show([opener]);
  await page.getByText('Open').click();
  await userEvent.keyboard('a');
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: '@', altKey: true, bubbles: true }));
  await redraw([opener, field(true)]);
  await expect.poll(() => textIn('Name')).toBe(text);
});

test('what is pasted before a field is there comes into it', async () => {
  const { redraw } = await show([opener]);
  await page.getByText('Open').click();
  await userEvent.keyboard('a');
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', ' new oven');
  // A paste event made by script inserts nothing by itself, so the words can reach the field only
  // by way of what waits.
  document.body.dispatchEvent(
    new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
  );
  await redraw([opener, field(true)]);
  await expect.poll(() => textIn('Name')).toBe('a new oven');
});

test('who presses Tab before a form is there finds the words in its fields', async () => {
  const { redraw } = await show([opener]);
  await page.getByText('Open').click();
  expectTyping();
  await userEvent.keyboard('shop{Tab}a.example');
  // The second field has no `autoFocus`: it gets the focus because of the Tab that waited, once
  // "shop" is written. Fields follow each other in document order, and "/b" is then typed into it
  // directly.
  await redraw([opener, field(true), <HalcyonTextInput key="address" accessibilityLabel="Address" />]);
  await userEvent.keyboard('/b');
  expect([textIn('Name'), textIn('Address')]).toEqual(['shop', 'a.example/b']);
});

test('Backspace takes back a picture that waits, and then a letter', async () => {
  const { redraw } = await show([opener]);
  await page.getByText('Open').click();
  expectTyping();
  await userEvent.keyboard('shopx');
  const clipboardData = new DataTransfer();
  // The clipboard holds no text, so the file itself is what waits.
  clipboardData.items.add(new File(['a'], 'a.png', { type: 'image/png' }));
  document.body.dispatchEvent(
    new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
  );
  // The first Backspace removes the picture, the second the x, which leaves "shop" for the first
  // field.
  await userEvent.keyboard('{Backspace}{Backspace}{Tab}a.example');
  await redraw([opener, field(true), <HalcyonTextInput key="address" accessibilityLabel="Address" />]);
  await expect.poll(() => [textIn('Name'), textIn('Address')]).toEqual(['shop', 'a.example']);
});

test('a new note fetches what was typed for it, and nothing that is meant for the next one', async () => {
  const { redraw } = await show([opener]);
  await page.getByText('Open').click();
  expectTyping();
  await userEvent.keyboard('{Enter}fi');
  // From here the letters belong to the claim: neither the press nor the field that gets the focus
  // below takes "rst" from it.
  const fetchFirst = claimTyping();
  await page.getByText('Open').click();
  await userEvent.keyboard('rst');
  await redraw([opener, field(true)]);
  expect(textIn('Name')).toBe('');
  await redraw([opener]);
  // Expecting something else ends the first claim, so "second" can't be added to "first".
  expectTyping();
  await userEvent.keyboard('second');
  const fetchSecond = claimTyping();
  // Fetching empties a claim, so the second round gives empty strings. The Enter typed before "fi"
  // is missing, as space at the start is trimmed.
  const fetched = [fetchFirst, fetchSecond, fetchFirst, fetchSecond].map((fetch) => fetch().letters);
  expect(fetched).toEqual(['first', 'second', '', '']);
});

test('what is typed is kept until a field has it, or somebody else keeps it', async () => {
  const { redraw } = await show([opener]);
  const kept: string[] = [];
  const keep = (letters: string) => void kept.push(letters);
  expectTyping(keep);
  await userEvent.keyboard('ab');
  claimTyping((letters) => kept.push(`claimed: ${letters}`))();
  // The claim hears "ab" before the old keeper hears that there is nothing left, so at no moment
  // are the letters without a keeper. `splice` also empties the list for the second half.
  expect(kept.splice(0)).toEqual(['a', 'ab', 'claimed: ab', '']);
  expectTyping(keep);
  await userEvent.keyboard('c');
  await redraw([opener, field(true)]);
  await expect.poll(() => textIn('Name')).toBe('c');
  expect(kept).toEqual(['c', '']);
});

test('a new note that takes half a minute to open gets all that was typed for it', async () => {
  await show([opener]);
  await page.getByText('Open').click();
  expectTyping();
  await userEvent.keyboard('fi');
  // Sets the clock 30 seconds ahead between "fi" and "rst"; after `expectTyping` such a gap must
  // not drop the first letters.
  const later = performance.now() + 30_000;
  vi.spyOn(performance, 'now').mockReturnValue(later);
  await userEvent.keyboard('rst');
  expect(claimTyping()().letters).toBe('first');
});

test('what is typed under the lock is for the lock alone', async () => {
  const { redraw } = await show([opener]);
  const lock = document.createElement('dialog');
  document.body.append(lock);
  await page.getByText('Open').click();
  // Only a dialog opened as a modal counts as the lock. The press before it has started a wait, so
  // "1a" would otherwise be kept for the field.
  lock.showModal();
  await userEvent.keyboard('1a');
  lock.close();
  lock.remove();
  await redraw([opener, field(true)]);
  await userEvent.keyboard('b');
  expect(textIn('Name')).toBe('b');
});
