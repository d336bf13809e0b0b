import { useEffect, useState } from 'react';
import { createLogger } from '../../../core/logger';
import { lateComponent } from '../../base/lateComponent';
import { isOpenedByShared } from './opened';

const logger = createLogger('share-in');

/** Few starts need it, and much of the signed-in app comes along. */
const SharedWaits = lateComponent('SharedWaits', () =>
  import('./SharedWaits').then((file) => file.SharedWaits),
);

/** Tells the user that what was just shared waits until they log in. */
export function SignedOutNotice() {
  const [isShown, setIsShown] = useState(false);
  useEffect(() => {
    isOpenedByShared().then(setIsShown, (error) => logger.error('What was shared can’t be read', error));
  }, []);
  return isShown && <SharedWaits onClose={() => setIsShown(false)} />;
}
