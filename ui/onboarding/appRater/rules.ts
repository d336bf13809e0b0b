/*
 * Decides whether something that has just happened is a moment to ask for a rating. The account's
 * age puts it into a group, the group selects a remote setting, and the branch named there
 * switches on at most one rule for each kind of event. Two of the rules for notes also keep a date
 * or a count in the preferences, so calling them has an effect and should happen once per note.
 */
import { MILLIS_IN_ONE_DAY as DAY } from '../../../core/time';
import { GlobalPreferenceKeys, type UserPreferences } from '../../data';
import { host } from '../../kit';
import { type AppRater, AppRaterTrigger } from './AppRaterContext';

const { LastCreatedNoteDate, NumberOfCreatedNotes, LaunchCount } = GlobalPreferenceKeys;
const WEEK = 7 * DAY;
const clips = new Set(['Brisko', 'External', 'web.clip', 'web.clip7']);
const phones = new Set(['mobile.iphone', 'mobile.ipad']);

type UserGroup = 'new' | 'existing';
/** Accounts count as existing ones until their creation time is known. */
export const groupOf = (created: number | undefined): UserGroup =>
  created !== undefined && Date.now() - created <= 2 * WEEK ? 'new' : 'existing';

/** The service decides who is asked, when and how. Without a setting no one is asked. */
export const ratingSetting = (name: 'AppRate' | 'AppRaterDialog', group: UserGroup): string =>
  host().remoteConfig.getText(`XQ_561_${host().os}_${name}${group === 'new' ? 'New' : 'Existing'}Users`) ??
  '';

type Triggers = Omit<AppRater, 'showAppRater'>;
/**
 * A missing source is not among the phones, so it counts as another client too.
 */
const otherClient = (source: string | null | undefined) =>
  phones.has(source ?? '') ? undefined : AppRaterTrigger.OtherClient;

/**
 * Group, branch and age are fixed here, so the functions returned are meant for use right away and
 * not for keeping.
 */
export function ratingTriggers(created: number | undefined, prefs: UserPreferences): Triggers {
  const group = groupOf(created);
  const branch = ratingSetting('AppRate', group);
  // The 0 for an unknown creation time has no effect, as such an account is in the existing group.
  const age = created === undefined ? 0 : Date.now() - created;
  // New accounts end at two weeks, so this holds from day 2 to day 14.
  const isSettledIn = group === 'new' && age >= 2 * DAY;
  // The condition is worked out when the triggers are built; the function returned just compares
  // the branch.
  const onlyIn = (wanted: string, isRight: boolean, trigger: AppRaterTrigger) => () =>
    isRight && branch === wanted ? trigger : undefined;

  const forExisting: Triggers['triggerForOpenNote'] = (isNewNote, source, searchRequest) => {
    if (branch === 'G_NoteCreates' && isNewNote) {
      // Has to be read before the next line overwrites it, or each note would seem to follow
      // another at once. Notes 3 days apart give the trigger, notes 8 days apart don't, and
      // neither does the first, for which there is no date.
      const last = prefs.numberFor(LastCreatedNoteDate);
      prefs.setValue(Date.now(), LastCreatedNoteDate);
      return last && Date.now() - last < WEEK ? AppRaterTrigger.TwoNotesWithinAWeek : undefined;
    }
    if (branch === 'B_PhoneClip' && clips.has(source ?? '')) return AppRaterTrigger.PhoneClip;
    if (branch === 'C_OtherClient') return otherClient(source);
    return branch === 'F_SearchedNote' && searchRequest ? AppRaterTrigger.SearchedNote : undefined;
  };
  const forNew: Triggers['triggerForOpenNote'] = (isNewNote, source) => {
    // Leaves before anything is counted, so notes from the first two days don't add to the number
    // below.
    if (!isSettledIn) return undefined;
    if (branch === 'A_2Notes7Days' && isNewNote && age <= WEEK) {
      // Counts notes made between day 2 and day 7. The trigger comes at exactly 2, so a third note
      // gives nothing.
      const count = prefs.numberFor(NumberOfCreatedNotes) + 1;
      prefs.setValue(count, NumberOfCreatedNotes);
      return count === 2 ? AppRaterTrigger.TwoNotesSevenDays : undefined;
    }
    // Together with the end of the new group this leaves the time from day 8 to day 14.
    if (branch === 'B_Note2ndWeek' && isNewNote && age > 8 * DAY) return AppRaterTrigger.NoteSecondWeek;
    if (branch === 'C_OtherClient') return otherClient(source);
    // Read but not changed here, so several notes opened in the same session can give the trigger;
    // the pause in AppRaterProvider keeps the question from coming back.
    const launches = prefs.numberFor(LaunchCount);
    if (branch === 'D_2Sessions' && launches === 2) return AppRaterTrigger.TwoSessions;
    return branch === 'E_3Sessions' && launches === 3 ? AppRaterTrigger.ThreeSessions : undefined;
  };
  // The camera counts for settled new accounts, files and sharing for existing ones.
  return {
    triggerForOpenNote: group === 'new' ? forNew : forExisting,
    triggerForCameraAttach: onlyIn('A_CameraNote', isSettledIn, AppRaterTrigger.CameraNote),
    triggerForFileAttach: onlyIn('E_FileAttach', group === 'existing', AppRaterTrigger.FileAttach),
    triggerForShare: onlyIn('D_SharedNote', group === 'existing', AppRaterTrigger.SharedNote),
  };
}
