import { textsOf } from '../../i18n';
import { OutcomeView } from './OutcomeView';
import { Sheet } from './Sheet';

const text = textsOf('ShareExtension');

/** What was just shared waits until the user logs in. */
export const SharedWaits = ({ onClose }: { onClose(): void }) => (
  <Sheet title={text('mainDialogTitle')} onClose={onClose}>
    <OutcomeView outcome="signedOut" onPress={onClose} />
  </Sheet>
);
