/*
 * Draws the hooks of the data layer in a browser, against a fake phone and made-up answers, and
 * checks what they return and what they report. Before each test, a new host is set whose
 * key-value store is a map, along with new user preferences and a telemetry destination that fills
 * three arrays. Tests answer queries by field name through `testDataLayer`, then change what an
 * answer depends on, and push or draw again. The map outlives a test, so tests that look into it
 * first set or clear what they depend on.
 */
import type { ReactNode } from 'react';
import { firstValueFrom, take, toArray } from 'rxjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { applyTelemetryDestination } from '../../core/telemetry';
import type { PageHost } from '../../host/types';
import { testHost } from '../base/testHost';
import { i18n } from '../i18n/I18N';
import { NavigationContext, setForceDownload, setHost } from '../kit';
import { fakeNavigation } from '../kit/testNavigation';
import {
  createUserStorage,
  destroyWatcherCache,
  formatDateToNoteListStyleRelative,
  GlobalPreferenceKeys,
  GlobalPreferencesProvider,
  getLoadStartedMeasurementNavParam,
  gql,
  LimitErrorTypes,
  MetricName,
  promotionShownCountQuery,
  recordClientEvent,
  recordLimitErrorEvents,
  setBuildType,
  toVelloraObservable,
  toVelloraObservableV2,
  UserPreferenceKeys,
  UserPreferences,
  UserPreferencesContext,
  UserPreferencesProvider,
  updatePromotionStatus,
  useBooleanToggleMeasurement,
  useCachingSubscription,
  useGlobalPreference,
  useGlobalPreferences,
  useHasSeenPromotion,
  useHasSeenPromotionWithVerification,
  useLoadStartedMeasurement,
  useOrderPreference,
  usePreference,
  usePreviewType,
  usePullToRefreshControl,
  useSetEventParam,
  useSubscription,
  useSubscriptionWithMeasurement,
  useSubscriptionWithTracking,
  useToday,
  useUpdatePromotionOverrides,
  useWorkchatEnabled,
} from '.';
import { testDataLayer } from './testDataLayer';

const metrics: Record<string, unknown>[] = [];
const events: Record<string, unknown>[] = [];
const dimensions: [string, unknown][] = [];
let stop: () => void;
const stored = new Map<string, string>();
/**
 * While this is true, reads from the key-value store reject but writes still work, so a test can
 * tell whether anything is written after a failed read.
 */
let isLocked = false;
let userPrefs: UserPreferences;
let phone: ReturnType<typeof testHost>;
/**
 * Reads `userPrefs` at each drawing, so this one wrapper serves the new object that each test
 * gets. Nothing is loaded or stored here; tests set values on the object directly.
 */
const withPrefs = ({ children }: { children: ReactNode }) => (
  <UserPreferencesContext.Provider value={{ userPrefs }}>{children}</UserPreferencesContext.Provider>
);
beforeEach(() => {
  userPrefs = new UserPreferences();
  const keyValue = {
    getItem: async (key: string) => {
      if (isLocked) throw new Error('locked');
      return stored.get(key) ?? null;
    },
    setItem: async (key: string, value: string) => void stored.set(key, value),
  };
  phone = testHost();
  setHost(Object.assign(phone.host, { keyValue }) as PageHost);
  setBuildType({ buildType: 'Internal' });
  // The telemetry destination pushes into these same arrays, so they are emptied in place.
  metrics.length = events.length = dimensions.length = 0;
  stop = applyTelemetryDestination({
    recordMetric: (metric) => void metrics.push(metric),
    recordEvent: (event) => void events.push(event),
    setDimension: (name, value) => void dimensions.push([name, value]),
  });
});
// Runs after failed tests too, so that neither fake timers nor a locked store reach the next one.
afterEach(() => {
  stop();
  vi.useRealTimers();
  isLocked = false;
});

test('a setting shows its default first, then every value as it comes', async () => {
  const useSetting = createUserStorage<boolean | null>('k', true);
  const { result, act } = await renderHook(() => useSetting(), { wrapper: withPrefs });
  expect(result.current[0]).toBe(true);
  const setter = result.current[1];
  await act(() => setter(false));
  // Functions are compared by identity here, so this also checks that a new value doesn't bring a
  // new setter.
  expect(result.current).toEqual([false, setter]);
  // Null is a value like any other: it must come through, and not bring back the default of true.
  await act(() => userPrefs.setValue(null, 'k'));
  expect(result.current[0]).toBe(null);
});

test('sort orders and row styles follow the stored settings', async () => {
  const { result, act } = await renderHook(
    () => [
      useOrderPreference(UserPreferenceKeys.RemindersListIsAscendingSortOrder),
      usePreviewType().isCardList,
      [Boolean, Number, String, Object].map((convert) => usePreference<unknown>('unset', convert)),
    ],
    { wrapper: withPrefs },
  );
  // What the four converters return when called without an argument. Passing undefined would give
  // NaN for Number and "undefined" for String.
  const empty = [false, 0, '', {}];
  expect(result.current).toEqual(['ASC', false, empty]);
  await act(() => {
    userPrefs.setValue('DESC', UserPreferenceKeys.RemindersListIsAscendingSortOrder);
    userPrefs.setValue(2, UserPreferenceKeys.NoteListPreviewType);
  });
  expect(result.current).toEqual(['DESC', true, empty]);
});

// The service says `isActive: false` in both cases, and both have a thread with a message. Only
// `isChosen` differs: a choice to switch the chat off holds, but without a choice the message
// turns it on.
test.each([
  ['stays off once it was switched off on another device', true, false],
  ['is there with its first message if nobody has chosen', false, true],
])('the chat %s', async (_, isChosen, isOn) => {
  destroyWatcherCache();
  let isOnline = false;
  const data = testDataLayer({
    preferenceGetWorkChatActive() {
      if (!isOnline) throw new Error('offline');
      return { isActive: false, isChosen };
    },
    ThreadList: () => ({ list: [{ maxMessageID: 'hello' }] }),
  });
  const { result, act } = await renderHook(useWorkchatEnabled, { wrapper: withPrefs });
  // The setting can't be read yet, and that alone must not take the chat away.
  await expect.poll(() => result.current).toBe(true);
  isOnline = true;
  await act(() => data.push());
  await expect.poll(() => result.current).toBe(isOn);
});

test('settings of the device are read before anything is drawn, and each start is counted', async () => {
  stored.set('Preferences:::GLOBAL', '{"LaunchCount":4,"theme":"Dark"}');
  const { result } = await renderHook(
    () => [
      useGlobalPreference(GlobalPreferenceKeys.ThemeName, String),
      useGlobalPreference(GlobalPreferenceKeys.LaunchCount, Number),
    ],
    { wrapper: GlobalPreferencesProvider },
  );
  await expect.poll(() => result.current).toEqual(['Dark', 5]);
  // The start raised the count from 4 to 5. It is written back into the same JSON object, so the
  // theme next to it has to survive.
  expect(JSON.parse(stored.get('Preferences:::GLOBAL')!)).toEqual({ LaunchCount: 5, theme: 'Dark' });
});

test('settings that could not be read are neither written over nor waited for', async () => {
  const all = '{"LeftHandMode":true}';
  stored.set('Preferences::8', all);
  isLocked = true;
  const inUse = ({ children }: { children: ReactNode }) => (
    <UserPreferencesProvider userID="8">{children}</UserPreferencesProvider>
  );
  const useHand = createUserStorage(UserPreferenceKeys.LeftHandMode, false);
  const first = await renderHook(() => useHand(), { wrapper: inUse });
  // The stored value is true, so false can only be the default. There is no result until the
  // provider draws its children, hence the `?.`.
  await expect.poll(() => first.result.current?.[0]).toBe(false);
  await first.unmount();
  // Checked after unmounting, because that is a moment of writing too, as the end of this test
  // shows. One write from the unread state would have replaced the user's settings.
  expect(stored.get('Preferences::8')).toBe(all);

  isLocked = false;
  const second = await renderHook(() => useHand(), { wrapper: inUse });
  await expect.poll(() => second.result.current?.[0]).toBe(true);
  expect(stored.get('Preferences::8')).toMatch(/"UserPrefsReadyTimestamp":\d/);
  await second.unmount();
  // The timestamp is there only while the provider is mounted; leaving sets it to null.
  expect(stored.get('Preferences::8')).toContain('"UserPrefsReadyTimestamp":null');
});

test('a second provider, as of the report of a failure, writes over nothing that the first has set', async () => {
  // An earlier test leaves a launch count under the same key, which would be added to the 2
  // expected below.
  stored.clear();
  const first = await renderHook(() => useGlobalPreferences(), { wrapper: GlobalPreferencesProvider });
  await expect.poll(() => first.result.current).toBeDefined();
  first.result.current.setValue('Dark', GlobalPreferenceKeys.ThemeName);
  const second = await renderHook(() => useGlobalPreferences(), { wrapper: GlobalPreferencesProvider });
  await expect.poll(() => second.result.current).toBeDefined();
  // Both providers write after both have loaded. If each wrote from a copy of its own, the second
  // line would drop `SyncWifiOnly`, which was set after the second provider had read the store.
  first.result.current.setValue(true, GlobalPreferenceKeys.SyncWifiOnly);
  second.result.current.setValue(7, GlobalPreferenceKeys.NumberOfCreatedNotes);
  // Each of the two providers counted a start, from nothing to 1 and then to 2.
  expect(JSON.parse(stored.get('Preferences:::GLOBAL')!)).toEqual({
    LaunchCount: 2,
    theme: 'Dark',
    SyncWifiOnly: true,
    NumberOfCreatedNotes: 7,
  });
});

test('pulls in a row download at once and once more when they are over', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  let downloads = 0;
  setForceDownload(() => {
    downloads++;
    // The download never ends, so only the passing of time can take `refreshing` back to false.
    return new Promise(() => {});
  });
  const { result, act, unmount } = await renderHook(() => usePullToRefreshControl({ progressViewOffset: 9 }));
  const pull = () => act(() => result.current.onRefresh());
  // Moves the fake clock on, then gives the number of downloads so far and whether the spinner
  // shows.
  const after = async (ms: number) => {
    await act(() => void vi.advanceTimersByTime(ms));
    return [downloads, result.current.refreshing];
  };
  await pull();
  expect(await after(1000)).toEqual([1, true]);
  await pull();
  expect(await after(1000)).toEqual([1, false]);
  await pull();
  // The last pull was at 2000 ms, so the second download is due 5000 ms later, at 7000. Nothing
  // has happened at 6999, which shows that this pull also put off what the one at 1000 had asked
  // for.
  expect(await after(4999)).toEqual([1, false]);
  expect(await after(1)).toEqual([2, true]);
  await pull();
  await pull();
  await unmount();
  vi.advanceTimersByTime(9000);
  // The two pulls before unmounting make one more download between them, and it still takes place
  // although the component is gone.
  expect(downloads).toBe(3);
});

// Android switches the control off when the internet is out of reach, while iOS leaves it alone
// and says so in the title. Null means that nothing is known yet, and counts as reachable.
test.each([
  ['android', true, { title: undefined, enabled: true }],
  ['android', false, { title: undefined, enabled: false }],
  ['android', null, { title: undefined, enabled: true }],
  ['ios', true, { title: '', enabled: undefined }],
  ['ios', false, { title: 'You are offline', enabled: undefined }],
] as const)('pulling on %s, reachable: %s', async (os, reachable, expected) => {
  Object.assign(phone.state, { os, reachable });
  const { result } = await renderHook(() => usePullToRefreshControl());
  expect(result.current).toMatchObject(expected);
});

test('a list can be pulled after a call has failed, as long as the device has a network', async () => {
  Object.assign(phone.state, { os: 'android', reachable: false });
  // Unreachable alone switched the control off in the table above; a network type of wifi has to
  // outweigh that.
  vi.spyOn(phone.host.network, 'type', 'get').mockReturnValue('wifi');
  const { result } = await renderHook(() => usePullToRefreshControl());
  expect(result.current.enabled).toBe(true);
});

test('a moment counts as shown at once, even if the data layer refuses the mark', async () => {
  testDataLayer({
    Promotion: () => {
      throw Object.assign(new Error('Missing'), { name: 'NotFoundError' });
    },
    promotionMarkShown: () => {
      throw new Error('no');
    },
  });
  const { result, act } = await renderHook(
    () => [useHasSeenPromotion('A', true), useHasSeenPromotionWithVerification('A')],
    { wrapper: withPrefs },
  );
  // A promotion that isn't found counts as not shown for the first hook, despite its starting
  // value of true. The second one stays at `[true, false]`, and only the override below brings it
  // to `[false, true]`.
  await expect.poll(() => result.current).toEqual([false, [true, false]]);
  await act(() => updatePromotionStatus('A'));
  expect(result.current[0]).toBe(true);
  // A count set by hand wins over the mark just made, so 0 makes the promotion unseen again.
  await act(() => userPrefs.setValue({ A: 0 }, UserPreferenceKeys.PromotionOverrideMap));
  expect(result.current).toEqual([false, [false, true]]);
});

test('a moment whose count cannot be read stays as it was taken for', async () => {
  const data = testDataLayer({
    Promotion: () => {
      throw new Error('no');
    },
  });
  const results: boolean[] = [];
  const { result } = await renderHook(
    () => {
      // Keeps the value of every drawing, since a change that lasted for only one of them would be
      // missed in `result`.
      results.push(useHasSeenPromotion('B', true));
      // Follows the same count only to learn when its error has arrived; before that, an unchanged
      // value would prove nothing.
      return useSubscription(promotionShownCountQuery, { id: 'Promotion:B' }).error;
    },
    { wrapper: withPrefs },
  );
  await expect.poll(() => result.current).toBeDefined();
  await data.push();
  expect(new Set(results)).toEqual(new Set([true]));
});

test('two marks in one turn both raise the counts that were set by hand', async () => {
  testDataLayer({ promotionMarkShown: () => ({ success: true }) });
  userPrefs.setValue({ A: 0, B: 4 }, UserPreferenceKeys.PromotionOverrideMap);
  const { act } = await renderHook(() => useUpdatePromotionOverrides(), { wrapper: withPrefs });
  await act(() => Promise.all(['A', 'B', 'C'].map(updatePromotionStatus)));
  // A goes from 0 to 1 and B from 4 to 5. If the second mark started from the map as it was before
  // the first, A would be back at 0. C has no count set by hand and doesn't get one.
  expect(userPrefs.valueFor(UserPreferenceKeys.PromotionOverrideMap)).toEqual({ A: 1, B: 5 });
});

test('who follows whole results sees them load', async () => {
  testDataLayer({ Notebook: () => ({ label: 'x' }) });
  const doc = gql('{ Notebook { label } }');
  // `take(2)` ends the stream, which `toArray` needs before it gives anything. The data is the
  // bare label, without the objects around it.
  const seen = await firstValueFrom(toVelloraObservableV2(doc).pipe(take(2), toArray()));
  expect(seen).toEqual([{ loading: true }, { loading: false, isStale: false, data: 'x' }]);
});

test('who follows the data hears each value once, and that there is none any more', async () => {
  let stack: { id: string } | null = { id: 'Stack:Work' };
  const data = testDataLayer({ Notebook: () => ({ stack }) });
  const doc = gql('{ Notebook { stack { ... on Stack { id } } } }');
  const seen: unknown[] = [];
  const subscription = toVelloraObservable(doc).subscribe((value) => seen.push(value));
  await expect.poll(() => seen).toEqual(['Stack:Work']);
  // Brings an equal answer, which must not be heard a second time. The exact list at the end would
  // show it.
  await data.push();
  stack = null;
  await data.push();
  await expect.poll(() => seen).toEqual(['Stack:Work', null]);
  subscription.unsubscribe();
});

test('a list keeps its data while it loads again, and never shows that of another one', async () => {
  let answer = (_: unknown) => {};
  testDataLayer({
    // The request for "slow" stays open until the test calls `answer`; any other ID is answered at
    // once with itself as the label.
    Notebook: ({ id }) => (id === 'slow' ? new Promise((done) => (answer = done)) : { label: `${id}` }),
  });
  const doc = gql('query ($id: String!) { Notebook(id: $id) { label } }');
  const { result, rerender } = await renderHook((id?: string) =>
    useCachingSubscription(doc, { id: id ?? 'a' }),
  );
  await expect.poll(() => result.current.data).toBe('a');
  await rerender('slow');
  expect(result.current).toMatchObject({ loading: true });
  // "a" belongs to the other ID, so it must be gone while "slow" is still loading.
  expect(result.current.data).toBeUndefined();
  answer({ label: 'late' });
  await expect.poll(() => result.current.data).toBe('late');
});

test('a wait is measured from the press that began it, and once', async () => {
  const data = testDataLayer({ NoteList: () => ({ count: 3 }) });
  const doc = gql('{ NoteList { count } }');
  // Stands for the press on the screen before: the measurement it began comes along as a
  // navigation parameter.
  const navigation = fakeNavigation(getLoadStartedMeasurementNavParam(MetricName.NoteListLoadStart));
  const { result, rerender } = await renderHook(
    (isReady = false) => {
      useBooleanToggleMeasurement(isReady, MetricName.NoteEditorLoad);
      const parentMeasurement = useLoadStartedMeasurement(MetricName.NoteLoaded);
      return useSubscriptionWithMeasurement({ parentMeasurement, params: (count) => ({ count }) }, doc)
        .result;
    },
    {
      initialProps: false,
      wrapper: ({ children }) => (
        <NavigationContext.Provider value={navigation}>{children}</NavigationContext.Provider>
      ),
    },
  );
  await expect.poll(() => result.current.data).toBe(3);
  await data.push();
  await rerender(true);
  await rerender(true);
  // The lengths of the lists must match too, so the second push and the second `rerender(true)`
  // have added nothing. The parent is the measurement from the navigation parameter, not the
  // `NoteLoaded` named in the hook, and `count` comes from `params`.
  expect(metrics).toMatchObject([
    { name: 'NoteListLoadStart' },
    { name: 'VelloraSubscriptionLoaded', parent: 'NoteListLoadStart', queryName: 'NoteList', count: 3 },
    { name: 'NoteEditorLoad' },
  ]);
});

test('the opened screen completes the event of its opener', async () => {
  testDataLayer({ Note: () => ({ label: 'x' }) });
  const doc = gql('{ Note { label } }');
  const log: string[] = [];
  const navigation = fakeNavigation({ noteViewEvent: { category: 'note', action: 'view' } }, log);
  const { result } = await renderHook(
    () => {
      useSubscriptionWithTracking('noteViewEvent', doc, undefined, { noteGuid: 'n' });
      return useSetEventParam();
    },
    {
      wrapper: ({ children }) => (
        <NavigationContext.Provider value={navigation}>{children}</NavigationContext.Provider>
      ),
    },
  );
  // The opener gave category and action, and the screen adds the note and the time it took to
  // load. That time is real, so only its type is checked.
  await expect
    .poll(() => events)
    .toEqual([{ category: 'note', action: 'view', noteGuid: 'n', loadTime: expect.any(Number) }]);
  // The parameter is cleared once the event is recorded, so a later result finds nothing to record
  // again.
  expect(navigation.getParam('noteViewEvent')).toBeUndefined();
  result.current.setNoteViewEvent!('next');
  expect(navigation.getParam('noteViewEvent')).toBe('next');
  // Reading the property is what throws, so it has to happen inside a function. Names are turned
  // into parameters by dropping "set", as with `setNoteViewEvent` above.
  expect(() => result.current.noteViewEvent).toThrow(
    "Invalid function name noteViewEvent. Must start with 'set'",
  );
});

test('what was today is yesterday after midnight, though nobody touches the screen', async () => {
  // Ten seconds before midnight, in local time, so the test holds in any time zone. `Date` is
  // faked along with the timers because the hook reads the day from it.
  vi.useFakeTimers({
    toFake: ['Date', 'setTimeout', 'clearTimeout'],
    now: new Date(2027, 2, 27, 23, 59, 50),
  });
  const morning = new Date(2027, 2, 27, 9).getTime();
  const { result, act } = await renderHook(() => {
    useToday();
    return formatDateToNoteListStyleRelative(morning);
  });
  expect(result.current).toMatch(/9:00/);
  // The next full minute is exactly midnight. The timer for it changes the value of `useToday`,
  // and that alone draws the text again.
  await act(() => vi.advanceTimersByTime(10_000));
  vi.useRealTimers();
  expect(result.current).toBe('Yesterday');
});

test('events follow the language of the app', () => {
  recordClientEvent({ category: 'a', action: 'b' });
  // No language has been chosen yet, so the event goes out without one.
  expect(dimensions).toEqual([]);
  i18n.setPreferredLocales(['de-AT']);
  recordClientEvent({ category: 'a', action: 'b' });
  recordLimitErrorEvents(LimitErrorTypes.noteSize);
  // The language is shared with other tests, so it is set back. This adds no dimension, because no
  // event follows.
  i18n.setPreferredLocales(['en']);
  expect(events.at(-1)).toEqual({
    category: 'limit-reached',
    action: 'note-size-reached',
    label: 'note-size-vellora-limit-reached',
  });
  // Two events were recorded in German, but the language is told only once. "de-AT" has become
  // "de" in both dimensions.
  expect(dimensions).toEqual([
    ['language', 'de'],
    ['locale', 'de'],
  ]);
});
