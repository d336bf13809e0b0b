import { useEffect, useState } from 'react';
import { createLogger } from '../../../core/logger';
import { textsOf } from '../../i18n';
import { OutcomeView } from './OutcomeView';
import { isOpenedByShared } from './opened';
import { Sheet } from './Sheet';

const logger = createLogger('share-in');
const text = textsOf('ShareExtension');

/** Tells the user that what was just shared waits until they log in. */
export function SignedOutNotice() {
  const [isShown, setIsShown] = useState(false);
  useEffect(() => {
    isOpenedByShared().then(setIsShown, (error) => logger.error('What was shared can’t be read', error));
  }, []);
  const close = () => setIsShown(false);
  if (!isShown) return null;
  return (
    <Sheet title={text('mainDialogTitle')} onClose={close}>
      <OutcomeView outcome="signedOut" onPress={close} />
    </Sheet>
  );
}
