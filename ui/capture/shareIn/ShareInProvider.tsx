import { type ReactNode, useContext, useEffect, useState } from 'react';
import { createLogger } from '../../../core/logger';
import type { SharedThing } from '../../../host/types';
import { PasscodeContext } from '../../account/lock/PasscodeContext';
import { lateComponent } from '../../base/lateComponent';
import { useAppDidBecomeActive } from '../../data';
import { host, useLatest } from '../../kit';
import { isOpenedByShared } from './opened';

const logger = createLogger('share-in');

/** Few starts have something to show. */
const ShareDialog = lateComponent('ShareDialog', () =>
  import('./ShareDialog').then((file) => file.ShareDialog),
);
const waitingThings = async () => (await import('./takeIn')).waitingThings();

/** Asks what is to become of what other apps have shared, one after the other. Nothing of it is seen while the app is locked. */
export function ShareInProvider({ children }: { children: ReactNode }) {
  const [things, setThings] = useState<readonly SharedThing[]>([]);
  const { isAuthorized } = useContext(PasscodeContext);
  const look = useLatest(async () => {
    try {
      await isOpenedByShared();
      if (!(await host().sharedIn.list()).length) return;
      const waiting = await waitingThings();
      // What is on the screen stays there.
      setThings((shown) => [...shown.slice(0, 1), ...waiting.filter(({ id }) => id !== shown[0]?.id)]);
    } catch (error) {
      logger.error('What was shared waits for the next start', error);
    }
  });
  useEffect(() => void look.current(), [look]);
  useAppDidBecomeActive(() => void look.current());
  const [thing] = things;
  return (
    <>
      {children}
      {thing && isAuthorized && (
        <ShareDialog key={thing.id} thing={thing} onDone={() => setThings((shown) => shown.slice(1))} />
      )}
    </>
  );
}
