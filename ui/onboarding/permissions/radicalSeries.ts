/*
 * Builds the steps of the plain first run, one series for phones and one for tablets. Both begin
 * with the permissions and then let the person choose a first note, whose value is passed to the
 * step after. The phone series ends by starting that note, while the tablet series creates it,
 * opens it and points at two buttons with tooltips.
 */
import type { ComponentType } from 'react';
import { getNavigationData } from '../../app/shell/appTree';
import {
  NoteListQuery,
  PromotionID,
  recordClientEvent,
  UserPreferenceKeys,
  type UserPreferences,
  updatePromotionStatus,
} from '../../data';
import { isAndroid, TooltipLocation } from '../../kit';
import { FirstNoteCreationModal, FirstNoteCreationTabletModal } from '../firstNote/FirstNoteCreationModal';
import { EditButtonTooltip, NewNoteButtonTooltip } from '../firstNote/tooltips';
import { createFirstNote } from '../firstRun/firstNote';
import type { Series, Step } from '../flows/flow';
import type { Tour } from '../flows/tour';
import type { MicrotemplateItem } from '../microtemplates/items';
import { UpFrontPermissionsTabletModal } from './UpFrontPermissionsTabletModal';
import { UpfrontPermissionsModal } from './UpfrontPermissionsModal';

/**
 * If the note list is already the current route it is left alone, with whatever query it has.
 */
function showNotes({ navigator }: Tour): void {
  if (getNavigationData(navigator.state).currentRoute?.name !== 'NoteList')
    navigator.root.navigate('NoteList', { query: NoteListQuery.allNotesQuery() });
}
/**
 * Returns the step instead of running it, so nothing is shown or navigated until the flow reaches
 * it.
 */
const askFor =
  (tour: Tour, Primer: ComponentType<{ dismissModal(): void }>): Step =>
  () => {
    showNotes(tour);
    if (!isAndroid()) return tour.presentModal(Primer);
    // On Android, each permission is asked for when it is first needed. The next step depends on this mark.
    void updatePromotionStatus(PromotionID.OBENewUserTriggerSeen).then(() => tour.next());
  };
/**
 * The cast is unchecked: the step before must hand over a MicrotemplateItem. Choosing is recorded
 * here, so a step should call this once for each choice.
 */
function choose(chosen: unknown): MicrotemplateItem['template'] {
  const { trackingLabel, template } = chosen as MicrotemplateItem;
  recordClientEvent({ category: 'note', action: 'create-text', label: trackingLabel });
  return template;
}

/**
 * The template's content is a function, called at the moment the note is started.
 */
export const phoneSeries = (tour: Tour): Series => [
  askFor(tour, UpfrontPermissionsModal),
  () => tour.presentModal(FirstNoteCreationModal),
  (chosen) => {
    const { title, content } = choose(chosen);
    void tour.newNote({ noteContent: content(), label: title });
    return 'continue';
  },
];

/** On tablets, people are shown the two buttons once instead of getting a hint after each note. */
export const tabletSeries = (tour: Tour, preferences: UserPreferences): Series => {
  // Progress counts the steps already done: the first tooltip gets 0 of 2 and the second 1 of 2. A
  // press outside hides the tooltip at the same location it was shown at.
  const point = (location: TooltipLocation, Body: ComponentType<never>, completedSteps: number) =>
    tour.showTooltip(location, Body, {
      componentProps: { progress: { completedSteps, totalSteps: 2 } },
      onPressOutside: () => tour.hideTooltip(location),
    });
  return [
    askFor(tour, UpFrontPermissionsTabletModal),
    () => {
      tour.presentModal(FirstNoteCreationTabletModal);
      return () => preferences.setValue(true, UserPreferenceKeys.PostSecondNoteCreationAnimationShown);
    },
    (chosen) => {
      // Registered before the note is created, so the listener is in place when the editor opens.
      // Without an id there is no note to open, and the tour is closed instead.
      tour.onEditorOpen(() => point(TooltipLocation.NewNoteButton, NewNoteButtonTooltip, 0));
      const { title, content } = choose(chosen);
      // Opened for reading, since the edit button isn't there while somebody writes.
      void createFirstNote({ label: title, noteContent: content() }).then((id) =>
        id ? tour.openNote(id) : tour.close(),
      );
    },
    () => {
      showNotes(tour);
      point(TooltipLocation.EditButton, EditButtonTooltip, 1);
    },
  ];
};
