import { toError } from '../../../../core/errors';
import { createLogger } from '../../../../core/logger';
import { MILLIS_IN_ONE_DAY } from '../../../../core/time';
import { GlobalPreferenceKeys, type UserPreferences, updateNoteLocationMutation } from '../../../data';
import { textsOf } from '../../../i18n';
import { host, isAndroid, isTesting, showAlert } from '../../../kit';

const logger = createLogger('editor');
const text = textsOf('NoteEditor');

const { LocationExplanatoryNextPromptNumber: nextKey, LocationExplanatoryPromptShownTS: shownKey } =
  GlobalPreferenceKeys;
/** The days to wait before each explanation. After the last one, the user isn't asked again. */
const WAITING_DAYS = [0, 30, 180, 0] as const;
const NEVER = 3;
/** Stored instead of a time. The reason was explained, so from now on only the device asks. */
const EXPLAINED = 1;

export interface NotePosition {
  latitude: number;
  longitude: number;
  altitude?: number | null;
}
interface NewNote {
  id: string;
  title: string;
  /** Where it was begun, if that is known. */
  initialLocation?: NotePosition | undefined;
  /** Resolves when the user has stopped typing. A question before that would catch their letters. */
  whenWritten: () => Promise<void>;
}

function schedule(prefs: UserPreferences, number: number): void {
  prefs.setValue(number, nextKey);
  prefs.setValue(Date.now() + WAITING_DAYS[number]! * MILLIS_IN_ONE_DAY + number, shownKey);
}

async function askDevice(prefs: UserPreferences, number: number): Promise<boolean> {
  const answer = await host().permissions.request('location');
  if (answer === 'granted') return true;
  logger.info('No permission to set new note location:', answer);
  schedule(prefs, answer === 'blocked' ? NEVER : number + 1);
  return false;
}

const explain = (prefs: UserPreferences, number: number): Promise<boolean> =>
  new Promise((resolve) => {
    const allow = () =>
      askDevice(prefs, number).then(resolve, (error) => {
        logger.error('Failed to request location permission:', error);
        resolve(false);
      });
    const deny = () => {
      logger.info('User denies request permission to set new note location:');
      schedule(prefs, number + 1);
      resolve(false);
    };
    showAlert(text('noteInfoLocationPermissionTitle'), text('noteInfoLocationPermissionMessage'), [
      { text: text('noteInfoLocationPermissionDeny'), style: 'cancel', onPress: deny },
      { text: text('noteInfoLocationPermissionAllow'), onPress: () => void allow() },
    ]);
  });

/** Returns whether the app may use the location. It explains the reason before the device asks, less and less often. */
async function requestLocationPermission(
  prefs: UserPreferences,
  whenWritten: NewNote['whenWritten'],
): Promise<boolean> {
  const { permissions } = host();
  const status = await permissions.check('location');
  if (status === 'granted') return true;
  if (status === 'unavailable') return false;
  if (!isAndroid()) {
    await whenWritten();
    return (await permissions.request('location')) === 'granted';
  }
  const isDue = () => {
    const shown = prefs.numberFor(shownKey);
    return prefs.numberFor(nextKey) < NEVER && (shown <= EXPLAINED || Date.now() >= shown);
  };
  if (!isDue()) return false;
  if (status === 'blocked') {
    schedule(prefs, NEVER);
    return false;
  }
  await whenWritten();
  // The user may have been asked for another new note meanwhile.
  if (!isDue()) return false;
  const number = prefs.numberFor(nextKey);
  if (prefs.numberFor(shownKey) === EXPLAINED) return askDevice(prefs, number);
  prefs.setValue(EXPLAINED, shownKey);
  return explain(prefs, number);
}

async function updateNoteLocation({ id, title }: NewNote, position: NotePosition): Promise<void> {
  const { latitude, longitude, altitude } = position;
  try {
    await updateNoteLocationMutation.execute({ noteID: id, latitude, longitude, altitude: altitude ?? 0 });
    logger.info(`Note editor set location: [${id}]`, title);
  } catch (error) {
    logger.error(`Unable to set location: [${id}] ${title} ->`, toError(error));
  }
}

/** Stores the place where a new note was written, if the user allows that. */
export async function attachLocationToNewNote(note: NewNote, prefs: UserPreferences): Promise<void> {
  if (isTesting()) return;
  if (note.initialLocation) return updateNoteLocation(note, note.initialLocation);
  if (!(await requestLocationPermission(prefs, note.whenWritten))) return;
  let position: NotePosition;
  try {
    position = await host().geolocation.getCurrentPosition({
      enableHighAccuracy: true,
      timeout: 15_000,
      maximumAge: 100_000,
    });
  } catch (error) {
    logger.error(`Unable to obtain location for new note: [${note.id}] ${note.title} ->`, toError(error));
    return;
  }
  await updateNoteLocation(note, position);
}
