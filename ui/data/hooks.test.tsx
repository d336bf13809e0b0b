import type { ReactNode } from 'react';
import { firstValueFrom, take, toArray } from 'rxjs';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { applyTelemetryDestination } from '../../core/telemetry';
import type { PageHost } from '../../host/types';
import { i18n } from '../i18n/I18N';
import { NavigationContext, setHost } from '../kit';
import { testHost } from '../kit/testHost';
import { fakeNavigation } from '../kit/testScreen';
import {
  createUserStorage,
  GlobalPreferenceKeys,
  GlobalPreferencesProvider,
  getLoadStartedMeasurementNavParam,
  gql,
  MetricName,
  promotionShownCountQuery,
  recordClientEvent,
  setBuildType,
  toVelloraObservableV2,
  UserPreferenceKeys,
  UserPreferences,
  UserPreferencesContext,
  updatePromotionStatus,
  useBooleanToggleMeasurement,
  useCachingSubscription,
  useGlobalPreference,
  useHasSeenPromotion,
  useHasSeenPromotionWithVerification,
  useLoadStartedMeasurement,
  useOrderPreference,
  usePreference,
  usePreviewType,
  useSetEventParam,
  useSubscription,
  useSubscriptionWithMeasurement,
  useSubscriptionWithTracking,
  useUpdatePromotionOverrides,
} from '.';
import { testDataLayer } from './testDataLayer';

const metrics: Record<string, unknown>[] = [];
const events: Record<string, unknown>[] = [];
const dimensions: [string, unknown][] = [];
let stop: () => void;
const stored = new Map<string, string>();
let userPrefs: UserPreferences;
const withPrefs = ({ children }: { children: ReactNode }) => (
  <UserPreferencesContext.Provider value={{ userPrefs }}>{children}</UserPreferencesContext.Provider>
);
beforeEach(() => {
  userPrefs = new UserPreferences();
  const keyValue = {
    getItem: async (key: string) => stored.get(key) ?? null,
    setItem: async (key: string, value: string) => void stored.set(key, value),
  };
  setHost({ ...testHost().host, keyValue } as unknown as PageHost);
  setBuildType({ buildType: 'Internal' });
  metrics.length = events.length = dimensions.length = 0;
  stop = applyTelemetryDestination({
    recordMetric: (metric) => void metrics.push(metric),
    recordEvent: (event) => void events.push(event),
    setDimension: (name, value) => void dimensions.push([name, value]),
  });
});
afterEach(() => stop());

test('a setting shows its default first, then every value as it comes', async () => {
  const useSetting = createUserStorage<boolean | null>('k', true);
  const { result, act } = await renderHook(() => useSetting(), { wrapper: withPrefs });
  expect(result.current[0]).toBe(true);
  const setter = result.current[1];
  await act(() => setter(false));
  expect(result.current).toEqual([false, setter]);
  await act(() => userPrefs.setValue(null, 'k'));
  expect(result.current[0]).toBe(null);
});

test('sort orders and row styles follow the stored settings', async () => {
  const { result, act } = await renderHook(
    () => [
      useOrderPreference(UserPreferenceKeys.RemindersListIsAscendingSortOrder, 'ASC'),
      usePreviewType().isCardList,
      usePreference('unset', Boolean),
    ],
    { wrapper: withPrefs },
  );
  expect(result.current).toEqual(['ASC', false, false]);
  await act(() => {
    userPrefs.setValue('DESC', UserPreferenceKeys.RemindersListIsAscendingSortOrder);
    userPrefs.setValue(2, UserPreferenceKeys.NoteListPreviewType);
  });
  expect(result.current).toEqual(['DESC', true, false]);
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
  expect(JSON.parse(stored.get('Preferences:::GLOBAL')!)).toEqual({ LaunchCount: 5, theme: 'Dark' });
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
  await expect.poll(() => result.current).toEqual([false, [true, false]]);
  await act(() => updatePromotionStatus('A'));
  expect(result.current[0]).toBe(true);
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
      results.push(useHasSeenPromotion('B', true));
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
  expect(userPrefs.valueFor(UserPreferenceKeys.PromotionOverrideMap)).toEqual({ A: 1, B: 5 });
});

test('who follows whole results sees them load', async () => {
  testDataLayer({ Notebook: () => ({ label: 'x' }) });
  const doc = gql<string>('{ Notebook { label } }');
  const seen = await firstValueFrom(toVelloraObservableV2(doc).pipe(take(2), toArray()));
  expect(seen).toEqual([{ loading: true }, { loading: false, isStale: false, data: 'x' }]);
});

test('a list keeps its data while it loads again, and never shows that of another one', async () => {
  let answer = (_: unknown) => {};
  testDataLayer({
    Notebook: ({ id }) => (id === 'slow' ? new Promise((done) => (answer = done)) : { label: `${id}` }),
  });
  const doc = gql<string, { id: string }>('query ($id: String!) { Notebook(id: $id) { label } }');
  const { result, rerender } = await renderHook((id = 'a') => useCachingSubscription(doc, { id }));
  await expect.poll(() => result.current.data).toBe('a');
  await rerender('slow');
  expect(result.current).toMatchObject({ loading: true });
  expect(result.current.data).toBeUndefined();
  answer({ label: 'late' });
  await expect.poll(() => result.current.data).toBe('late');
});

test('a wait is measured from the press that began it, and once', async () => {
  const data = testDataLayer({ NoteList: () => ({ count: 3 }) });
  const doc = gql<number>('{ NoteList { count } }');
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
  expect(metrics).toMatchObject([
    { name: 'NoteListLoadStart' },
    { name: 'VelloraSubscriptionLoaded', parent: 'NoteListLoadStart', queryName: 'NoteList', count: 3 },
    { name: 'NoteEditorLoad' },
  ]);
});

test('the opened screen completes the event of its opener', async () => {
  testDataLayer({ Note: () => ({ label: 'x' }) });
  const doc = gql<string>('{ Note { label } }');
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
  await expect
    .poll(() => events)
    .toEqual([{ category: 'note', action: 'view', noteGuid: 'n', loadTime: expect.any(Number) }]);
  expect(navigation.getParam('noteViewEvent')).toBeUndefined();
  result.current.setNoteViewEvent!('next');
  expect(navigation.getParam('noteViewEvent')).toBe('next');
  expect(() => result.current.noteViewEvent).toThrow(
    "Invalid function name noteViewEvent. Must start with 'set'",
  );
});

test('events follow the language of the app', () => {
  recordClientEvent({ category: 'a', action: 'b' });
  expect(dimensions).toEqual([]);
  i18n.setPreferredLocales(['de-AT']);
  recordClientEvent({ category: 'a', action: 'b' });
  i18n.setPreferredLocales(['en']);
  expect(dimensions).toEqual([
    ['language', 'de'],
    ['locale', 'de'],
  ]);
});
