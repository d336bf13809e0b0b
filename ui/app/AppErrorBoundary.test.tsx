/*
 * Checks what people see when the app can't go on. In the first test a component throws inside two
 * boundaries: the inner one passes the error on, and `AppErrorBoundary` shows it, gives it to the
 * host's crash store and drops the saved place. The table after it renders `FatalError` alone,
 * with failures that have an explanation of their own.
 */
import { Text } from 'react-native';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { StorageError } from '../../core/errors';
import { Boundary } from '../base/Boundary';
import { testHost } from '../base/testHost';
import { GLOBAL_PREFERENCES, GlobalPreferenceKeys, preferencesOf, setBuildType } from '../data';
import { setHost } from '../kit';
import { AppErrorBoundary } from './AppErrorBoundary';
import { FatalError } from './shell/Splash';

const Broken = (): never => {
  throw new Error('A row without a note');
};

/** An inner boundary may answer some failures only. */
const passOn = (_: () => void, error: unknown) => {
  // An error thrown while a fallback is drawn goes to the next boundary outside, here
  // `AppErrorBoundary`.
  throw error;
};

test('a failure while drawing is shown and kept for the next start, which begins somewhere else', async () => {
  const stored = new Map<string, string>();
  const crashes: Error[] = [];
  const { host } = testHost();
  Object.assign(host, {
    splash: { hide() {} },
    crash: { keep: (error: Error) => crashes.push(error) },
    keyValue: {
      // Keeps the storage in a map, so that the test can read what the next start would find.
      getItem: async (key: string) => stored.get(key) ?? null,
      setItem: async (key: string, text: string) => void stored.set(key, text),
    },
  });
  setHost(host);
  setBuildType({ buildType: 'AppStore' } as never);
  const prefs = preferencesOf(GLOBAL_PREFERENCES);
  await prefs.loadPreferencesFromPersistanceStorage(Object.values(GlobalPreferenceKeys));
  // There must be a place to forget, or the last check would prove nothing.
  prefs.setValue('where it fails', GlobalPreferenceKeys.StateRestoration);
  const { getByText } = await render(
    <AppErrorBoundary>
      <Text>Fine</Text>
      <Boundary name="inner" fallback={passOn}>
        <Broken />
      </Boundary>
    </AppErrorBoundary>,
  );
  await expect.element(getByText('A row without a note')).toBeVisible();
  expect(crashes).toMatchObject([{ message: 'A row without a note' }]);
  // Joins all stored texts, so the old place would be found under whichever key it was left.
  expect([...stored.values()].join()).not.toContain('where it fails');
});

// These failures get advice in place of their message: a full disk says 'Your device is full', and
// 'disk I/O error' must not appear. The plain `Error` of the test above is shown with its own
// message.
test.each([
  ['a device without any room', new StorageError('full', 'disk I/O error'), 'Your device is full'],
  ['a private window', new DOMException('A reason', 'SecurityError'), 'A private window can’t keep notes.'],
  [
    'a browser that has locked the notes',
    new DOMException('A reason', 'NoModificationAllowedError'),
    'Close it',
  ],
])('%s says in plain words why the app can’t start', async (_, error, words) => {
  setHost(testHost().host);
  const { getByRole } = await render(<FatalError error={error} />);
  await expect.element(getByRole('alert')).toHaveTextContent(words);
  expect(document.body.textContent).not.toContain(error.message);
});
