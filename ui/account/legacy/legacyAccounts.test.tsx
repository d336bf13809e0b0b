/*
 * Runs the hook in a browser with a fake host and data layer, and checks which steps it takes and
 * in which order. The fakes share the array `done`: a login adds its token, the passcode store
 * adds 'lock' and the success call adds 'all'. A row passes once that array equals its expected
 * list and the text reads 'there' again.
 */
import { useContext } from 'react';
import { Text } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { LegacyMigrationResult } from '../../../host/types';
import { testHost } from '../../base/testHost';
import { AuthStateEnum, setBuildType } from '../../data';
import { testDataLayer } from '../../data/testDataLayer';
import { setHost } from '../../kit';
import { PasscodeContext } from '../lock/PasscodeContext';
import { forgetMigration, useLegacyAccounts } from './legacyAccounts';

const Account = ({ authState }: { authState: AuthStateEnum }) => (
  <Text>{useLegacyAccounts(authState) ? 'moving' : 'there'}</Text>
);
/**
 * Only storePasscode is replaced; the other passcode calls keep the context's defaults, which do
 * nothing when the lock is set up.
 */
function Root({ authState, storePasscode }: { authState: AuthStateEnum; storePasscode(): Promise<void> }) {
  return (
    <PasscodeContext.Provider value={{ ...useContext(PasscodeContext), storePasscode }}>
      <Account authState={authState} />
    </PasscodeContext.Provider>
  );
}

test.each([
  ['both accounts and the lock', AuthStateEnum.NoAuth, '', ['t1', 't2', 'lock', 'all']],
  ['the others when one fails', AuthStateEnum.NoAuth, 't1', ['t1', 't2', 'lock']],
  ['nothing when somebody is signed in', AuthStateEnum.Authorized, '', []],
])('takes over %s', async (_, authState, broken, expected) => {
  const done: string[] = [];
  const { host } = testHost();
  const left: LegacyMigrationResult = {
    status: 'upgraded',
    auth: ['t1', 't2'].map((token, userID) => ({ serviceHost: 'www.quilldex.example', token, userID })),
    pinlock: { pinlock: '2468' },
  };
  Object.assign(host, {
    splash: { hide() {} },
    keepScreenOn() {},
    legacyUpgrade: {
      isMigrationNeeded: async () => true,
      migrateAccountsIfNeeded: async () => left,
      migrationAuthSuccess: () => void done.push('all'),
    },
  });
  setHost(host);
  setBuildType({ buildType: 'AppStore' });
  // The started flag belongs to the module, so without this reset the second row would migrate
  // nothing.
  forgetMigration();
  testDataLayer({
    SyncState: () => ({
      syncProgressType: 'NONE',
      adaptiveDownsyncType: 'NONE',
      backgroundProgressPercent: 0,
    }),
    clientLoginWithServiceToken: (variables) => {
      const token = String(variables.token);
      // Recorded before the throw: in the row with 't1' broken it is still listed, 't2' and 'lock'
      // follow, and 'all' is missing because one sign-in failed.
      done.push(token);
      if (token === broken) throw new Error('No such token');
      return { state: AuthStateEnum.Authorized, usernameOrEmail: token };
    },
  });
  const storePasscode = vi.fn(async () => void done.push('lock'));
  await render(<Root authState={authState} storePasscode={storePasscode} />);
  await expect.poll(() => done, { timeout: 5000 }).toEqual(expected);
  await expect.element(page.getByText('there')).toBeVisible();
});
