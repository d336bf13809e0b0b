/*
 * Checks how attachLocationToNewNote asks for leave, waits longer after refusals and stores the
 * place. begin() gives each test its own screen, preferences and list of written places. Each
 * make() stands for one more new note with the same preferences, so a test can follow the schedule
 * over many days.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { UserPreferences } from '../../../data';
import { testDataLayer } from '../../../data/testDataLayer';
import { show, wait } from '../../../kit/testScreen';
import { attachLocationToNewNote } from './location';

const DAY = 86_400_000;
const whenWritten = async () => {};

// Only Date is faked. Real timers go on, so a test can jump over days and still wait for the
// screen.
beforeEach(() => void vi.useFakeTimers({ now: Date.UTC(2026, 11, 24), toFake: ['Date'] }));
afterEach(() => void vi.useRealTimers());

async function begin() {
  const written: unknown[] = [];
  testDataLayer({
    noteSetLocation(variables) {
      written.push(variables);
      return { success: true };
    },
  });
  const screen = await show(<div />);
  const prefs = new UserPreferences();
  const make = (of: object = {}) =>
    attachLocationToNewNote({ id: 'n', title: 'Plan', whenWritten, ...of }, prefs);
  // A locator searches anew at each use, so the question needn't be there yet.
  const question = screen.getByText('Add your location to new notes?');
  return { ...screen, written, make, question };
}

test('who is asked and says no is asked again after 30 and 180 days, and then never', async () => {
  const { make, question, getByRole, written, device } = await begin();
  // The 10,000 days aren't a waiting time: the third refusal stores the number 3, which ends the
  // asking.
  for (const days of [30, 180, 10_000]) {
    const made = make();
    await expect.element(question).toBeVisible();
    await getByRole('button', { name: 'Not now' }).click();
    await made;
    // In the first round this is day 29, still too early. Two more days make it day 31, when the
    // next round expects the question.
    vi.setSystemTime(Date.now() + (days - 1) * DAY);
    await make();
    expect(question.query()).toBeNull();
    vi.setSystemTime(Date.now() + 2 * DAY);
    // Answers that follow each other too fast count as one.
    await wait(350);
  }
  await make();
  expect(question.query()).toBeNull();
  expect(written).toEqual([]);
  // "Not now" ends the matter before the device is asked.
  expect(device.attention.asked).toEqual([]);
});

test('with leave the place is written down; the question waits until nobody types', async () => {
  const { make, question, getByRole, written } = await begin();
  let end = () => {};
  const made = make({ whenWritten: () => new Promise<void>((resolve) => (end = resolve)) });
  // Gives a question that comes too early the time to appear.
  await wait(100);
  expect(question.query()).toBeNull();
  end();
  await getByRole('button', { name: 'Allow' }).click();
  await made;
  const here = { noteID: 'n', latitude: 52.5, longitude: 13.4, altitude: 0 };
  expect(written).toEqual([here]);
  // From now on there is no question.
  await make();
  expect(written).toEqual([here, here]);
});

test('a place that came with the note needs no leave, and a refusal for good ends all asking', async () => {
  const { make, question, getByRole, written, device } = await begin();
  await make({ initialLocation: { latitude: 1, longitude: 2 } });
  expect(written).toMatchObject([{ latitude: 1, longitude: 2, altitude: 0 }]);
  // This answer stores the final number at once, without the steps of 30 and 180 days.
  device.attention.answer = 'blocked';
  const made = make();
  await getByRole('button', { name: 'Allow' }).click();
  await made;
  device.attention.allowed = {};
  vi.setSystemTime(Date.now() + 10_000 * DAY);
  await make();
  expect(question.query()).toBeNull();
  expect(written).toHaveLength(1);
});
