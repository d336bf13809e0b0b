import { textsOf } from '../../i18n';
import { showAlert } from '../../kit';

const text = textsOf('Tasks');

interface Wordings {
  own: string;
  present: string;
  /** Given if the own words are saved on this device, so that the question can be left open. */
  onDismiss?: () => void;
}
/** The task was renamed elsewhere while other words were written for it. Returns what takes the question away. */
export function askForWords(
  { own, present, onDismiss }: Wordings,
  choose: (label: string) => void,
): () => void {
  let end = () => {};
  const until = new Promise<void>((done) => {
    end = done;
  });
  showAlert(
    text('keepTaskWordsTitle'),
    text('keepTaskWordsDescription', { TASK: present, WORDS: own }),
    [
      { text: text('keepTaskWords'), style: 'cancel', onPress: () => choose(own) },
      { text: text('discardTask'), style: 'destructive', onPress: () => choose(present) },
    ],
    // A step back may not overwrite what others have saved.
    { until, ...(onDismiss && { cancelable: true, onDismiss }) },
  );
  return end;
}
