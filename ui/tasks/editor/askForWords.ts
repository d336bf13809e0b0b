import { textsOf } from '../../i18n';
import { showAlert } from '../../kit';

const text = textsOf('Tasks');

interface Wordings {
  own: string;
  present: string;
  /** The own words are saved on this device, so the question can be left open. */
  isSaved?: boolean;
}
/** The task was renamed elsewhere while other words were written for it. Returns what takes the question away. */
export function askForWords(
  { own, present, isSaved }: Wordings,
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
    // A step back may not overwrite what others have saved. The question comes again, at the next start at the latest.
    { until, ...(isSaved && { cancelable: true }) },
  );
  return end;
}
