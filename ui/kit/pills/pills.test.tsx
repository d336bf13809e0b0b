/*
 * Runs the kit's components in a real browser page and checks what a user would see or touch.
 * Tests mount with show, change props through redraw, and collect callbacks in arrays named told,
 * so both the reports and their order can be compared. Where something must not happen, a test
 * first waits, as the check would otherwise pass before a late change could arrive.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { testDataLayer } from '../../data/testDataLayer';
import {
  FilterArea,
  FontScaleProvider,
  Pill,
  PillsTextInput,
  RadioButtonList,
  RelativeTimePicker,
  RelativeTimeType,
  SeriesTooltipBody,
  SeriesTooltipNextButtonAlignment,
  HalcyonText as Text,
} from '..';
import { show, wait } from '../testScreen';

const text = (value: string) => page.getByText(value, { exact: true });
/**
 * The query doubles as the label, and more can override either.
 */
const filter = (label: string, more = {}) => ({ query: label, label, ...more });

test('a filter is removed by its cross, and a suggested place is taken by a touch', async () => {
  const told: unknown[] = [];
  const tell = (what: unknown) => void told.push(what);
  const area = (filters: Record<string, ReturnType<typeof filter>>, suggestedFilter?: { label: string }) => (
    <FilterArea
      filters={filters}
      onPressDeleteFilter={tell}
      suggestedFilter={suggestedFilter}
      onPressSuggestedFilter={tell}
    />
  );
  const work = filter('Work');
  const { redraw, container } = await show(area({}));
  // With neither filters nor a suggestion, the area has no text at all.
  expect(container.textContent?.trim()).toBe('');
  await redraw(area({ work }, { label: 'Recipes' }));
  await text('Recipes').click();
  // A suggestion has no cross of its own. Here query() gives null for a missing element, where
  // element() would throw.
  expect(page.getByRole('button', { name: 'Clear Recipes' }).query()).toBeNull();
  await page.getByRole('button', { name: 'Clear Work' }).click();
  // The touched suggestion reports this string and not its label, Recipes; the cross hands over
  // the whole filter.
  expect(told).toEqual(['sugestedContext', work]);
});

test('the newest of many filters is in sight', async () => {
  // Integer keys of an object are listed in ascending order, so the highest number is the last
  // filter.
  const many = (count: number) =>
    Object.fromEntries(
      Array.from({ length: count }, (_, i) => [i, filter(`Filter number ${i}, rather long`)]),
    );
  const area = (count: number) => <FilterArea filters={many(count)} onPressDeleteFilter={() => {}} />;
  const { redraw } = await show(area(2));
  // Growing from two to six adds numbers 2 to 5, so number 5 is the newest.
  await redraw(area(6));
  await expect.element(text('Filter number 5, rather long')).toBeInViewport();
  await expect.element(text('Filter number 0, rather long')).not.toBeInViewport();
});

test('with large type, all in a field is as large as its pills, whose crosses keep clear of the names', async () => {
  const { device, redraw } = await show(null);
  // The device only exists once show has returned, hence the empty first drawing; the redraw then
  // mounts the field at double size.
  device.state.fontScale = 2;
  await redraw(
    <FontScaleProvider>
      <PillsTextInput
        inputValue="cora"
        preInputLabel="To:"
        selectedPills={[{ id: 'ben', label: 'Ben' }]}
        onInputChanged={() => {}}
        onPressDelete={() => {}}
      />
    </FontScaleProvider>,
  );
  const name = text('Ben').element();
  const sizes = [name, text('To:').element(), page.getByRole('textbox').element()].map(
    (element) => getComputedStyle(element).fontSize,
  );
  // A set drops duplicates: one entry means that the pill, the label before the input and the
  // input itself share one font size.
  expect(new Set(sizes).size).toBe(1);
  const cross = page.getByRole('button', { name: 'Clear Ben' }).element().querySelector('svg')!;
  expect(cross.getBoundingClientRect().left).toBeGreaterThan(name.getBoundingClientRect().right);
});

test('a tag keeps its last name when it has gone', async () => {
  let label: string | null = 'Work';
  // Reads the variable at each call, so assigning label changes the next answer; null stands for a
  // tag that is gone.
  const data = testDataLayer({ Tag: () => label && { label } });
  await show(<Pill id="a" onPressDelete={() => {}} />);
  await expect.element(text('Work')).toBeVisible();
  label = 'Job';
  await data.push();
  await expect.element(text('Job')).toBeVisible();
  label = null;
  await data.push();
  // Job was already visible before the push, so without this pause the last check could pass too
  // early.
  await wait(50);
  await expect.element(text('Job')).toBeVisible();
});

test('another default takes the place of what was chosen', async () => {
  const told: string[] = [];
  const list = (defaultSelection: string) => (
    <RadioButtonList
      buttons={['a', 'b', 'c'].map((key) => ({ key, content: <Text>{key}</Text> }))}
      defaultSelection={defaultSelection}
      onChange={(key) => told.push(key)}
    />
  );
  const chosen = () => document.querySelector('[aria-checked=true]')?.textContent;
  const { redraw } = await show(list('none'));
  // The default 'none' matches no button's key, so nothing is checked.
  expect(chosen()).toBeUndefined();
  await text('b').click();
  await text('b').click();
  // Touching the chosen button again is reported again, hence two entries.
  expect([chosen(), told]).toEqual(['b', ['b', 'b']]);
  await redraw(list('c'));
  expect(chosen()).toBe('c');
});

test('a wheel follows its value, and tells only where it comes to rest', async () => {
  const told: unknown[] = [];
  const picker = (amount: number, type: RelativeTimeType) => (
    <RelativeTimePicker
      amount={amount}
      type={type}
      onChangeAmount={(next) => told.push(next)}
      onChangeType={(next) => told.push(next)}
    />
  );
  const { redraw } = await show(picker(90, RelativeTimeType.Minutes));
  // Looked up anew at each call, because a redraw may replace the element.
  const wheel = () => text('3').element().closest<HTMLElement>('[class*="r-overflowY"]')!;
  await expect.poll(() => Math.round(wheel().scrollTop / 39)).toBe(90);
  await redraw(picker(90, RelativeTimeType.Days));
  // The amount is still 90, but with Days the wheel stops at row 27. The empty list below shows
  // that this move isn't reported as a choice.
  await expect.poll(() => Math.round(wheel().scrollTop / 39)).toBe(27);
  await wait(400);
  expect(told).toEqual([]);
  // That is 166, between row 4 at 156 and row 5 at 195. The wheel settles on the nearer row 4,
  // which stands for 5 days.
  wheel().scrollTop = 39 * 4 + 10;
  await expect.poll(() => told).toEqual([5]);
  // Leaves time for a second report, which would make the list longer.
  await wait(400);
  expect(told).toEqual([5]);
});

// Each row holds the progress, the alignment, the expected opacity of the dots, and whether Skip
// is shown. With 1 of 2 steps completed, the dot at index 1 is opaque; with 2 of 2, no dot has
// index 2, so both stay at 0.5.
test.each([
  [{ completedSteps: 1, totalSteps: 2 }, undefined, ['0.5', '1'], true],
  [{ completedSteps: 2, totalSteps: 2 }, SeriesTooltipNextButtonAlignment.LEFT, ['0.5', '0.5'], false],
  [{ completedSteps: 0, totalSteps: 0 }, undefined, [], true],
])('a step of a tour shows where it is: %o', async (progress, nextButtonAlignment, dots, canSkip) => {
  await show(
    <SeriesTooltipBody
      {...{ progress, nextButtonAlignment }}
      title="A"
      body="B"
      onNext={() => {}}
      onSkipButtonPress={() => {}}
    />,
  );
  const shown = [...document.querySelectorAll('[data-testid^=progressDotNo] > div')];
  // Computed styles are strings, so the expected opacities are strings too.
  expect(shown.map((dot) => getComputedStyle(dot).opacity)).toEqual(dots);
  expect(text('Skip').query() !== null).toBe(canSkip);
});
