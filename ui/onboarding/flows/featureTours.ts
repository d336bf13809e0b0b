/** Tours that lead to one thing that the app can do. Each begins when a screen asks for it. */
import { uuid } from '../../../core/ids';
import { createLogger } from '../../../core/logger';
import {
  getPromotionShownCount,
  gql,
  PromotionID,
  recordClientEvent,
  updatePromotionStatus,
} from '../../data';
import { textsOf } from '../../i18n';
import { Colors, OrbletLocation, SimpleTooltipBody, TooltipLocation } from '../../kit';
import { type CollectionListSectionKey, CollectionListSectionKeys } from '../../notes/sidenav/sections';
import { TaskFleBeta } from '../../tasks/tours/TaskFleBeta';
import { OnboardingActionTypes } from '../firstRun/personalization';
import { fullMicrotemplateData } from '../microtemplates/microtemplates';
import { editorSeries } from '../tours/editorSeries';
import type { FeatureTooltipName } from '../tours/FeatureTooltip';
import { openPanel } from '../tours/panels';
import { pointAt } from '../tours/pointAt';
import { TourClip, type TourClipName } from '../tours/TourClip';
import type { Flow } from './flow';
import type { Tour } from './tour';

const text = textsOf('PersonalizationOnboarding');
const logger = createLogger('tours');

/** Marks the card that started the tour as done. */
const mark = (promotion: PromotionID) => () => void updatePromotionStatus(promotion);
const blocking = { blockingOverlayColor: 'transparent' };
/**
 * The step rests on the clip until the clip calls `onNext`.
 */
const showClip = (tour: Tour, name: TourClipName) =>
  tour.setOverlayScreen(TourClip, { name, onNext: tour.next });

/** Opens a new note with the panel for inserting things. */
function openInsertPanel(tour: Tour, owner: string, then?: () => void): void {
  // Registered before the note is requested, so that the opening of the editor can't be missed.
  // The panel is opened for the same owner that the new note's formatting bar gets, and `then`
  // runs after that.
  tour.onEditorOpen(() => {
    openPanel(owner, 'InsertPanel');
    then?.();
  });
  void tour.newNote({ hideKeyboardOnOpen: true, formattingBarOwner: owner });
}

/** Points at a kind of thing that can be inserted, shows how it is done, and lets the user try. */
const insertTour = (kind: 'Camera' | 'Audio', name: FeatureTooltipName & TourClipName): Flow => ({
  // Called anew for each run, so every run has its own owner. The steps share it, which lets the
  // last one open the panel of the note made in the first.
  series(tour) {
    const owner = uuid();
    return [
      () =>
        openInsertPanel(tour, owner, () =>
          pointAt(tour, TooltipLocation[`InsertPanel${kind}`], name, blocking),
        ),
      () => showClip(tour, name),
      () => {
        // The orblet points into the panel, so the panel is opened again after the clip.
        openPanel(owner, 'InsertPanel');
        tour.showOrblet(OrbletLocation[`InsertPanel${kind}`]);
      },
    ];
  },
  onComplete: mark(PromotionID[`Personalization${kind}FlowShown`]),
});
/**
 * The kind completes the names: "Camera" gives `InsertPanelCamera` for the bubble and the orblet,
 * and `PersonalizationCameraFlowShown` for the promotion.
 */
export const cameraFlow = insertTour('Camera', 'camera');
export const audioFlow = insertTour('Audio', 'audio');

export const attachmentFlow: Flow = {
  series(tour) {
    const location = TooltipLocation.InsertPanelAttachment;
    const record = (action: string) =>
      recordClientEvent({ category: 'help', action, label: 'obe>attachment-tooltip' });
    // Serves both the bubble's own button and a touch beside it. The bubble is hidden here because
    // the next step merely shows an orblet.
    const press = () => {
      record('clicked');
      tour.hideTooltip(location);
      tour.next();
    };
    const explain = () => {
      // Recorded when the bubble is requested, 75 ms before it is due.
      record('view');
      tour.showTooltip(location, SimpleTooltipBody, {
        delay: 75,
        onPressOutside: press,
        componentProps: { body: text('attachmentTooltipDescription'), onPress: press },
      });
    };
    return [
      () => openInsertPanel(tour, uuid(), explain),
      () => tour.showOrblet(OrbletLocation.InsertPanelAttachment),
    ];
  },
  onComplete: mark(PromotionID.PersonalizationAttachmentFlowShown),
};
/**
 * Makes a series with one step: the orblet is requested once the editor and its panel are open,
 * since its place is inside the panel.
 */
const hintAtItem =
  (orblet: OrbletLocation): Flow['series'] =>
  (tour) => [() => openInsertPanel(tour, uuid(), () => tour.showOrblet(orblet))];
export const sketchFlow: Flow = {
  series: hintAtItem(OrbletLocation.InsertPanelSketch),
  onComplete: mark(PromotionID.PersonalizationSketchFlowShown),
};
export const attachImageFlow: Flow = { series: hintAtItem(OrbletLocation.InsertPanelImageAttachment) };
export const insertPanelFlow: Flow = {
  // With `next` as the follow-up, the tour ends as soon as the panel has been opened, and leaves
  // the user there.
  series: (tour) => [() => openInsertPanel(tour, uuid(), tour.next)],
};

export const taskChecklistFlow: Flow = {
  series(tour) {
    const owner = uuid();
    return [
      () => {
        tour.navigator.root.navigate('TasksKingdom');
        // The editor's opening decides how the first step goes on: `tellOfTasks` either calls
        // `next` at once or presents the notice first.
        tour.onEditorOpen(() => void tellOfTasks(tour));
        void tour.newNote({ hideKeyboardOnOpen: true, formattingBarOwner: owner });
      },
      () => {
        openPanel(owner, 'InsertPanel');
        // The later entries add to the shared overlay setting: a delay of 350 ms and a button text
        // of its own.
        pointAt(tour, TooltipLocation.InsertPanelTask, 'tasks', {
          ...blocking,
          delay: 350,
          cta: text('showMe'),
        });
      },
      () => showClip(tour, 'tasks'),
      () => {
        openPanel(owner, 'InsertPanel');
        tour.showOrblet(OrbletLocation.InsertPanelTask);
      },
    ];
  },
  onComplete: mark(PromotionID.PersonalizationTaskFlowShown),
};
/** Shows the notice only once; later tours skip it. */
async function tellOfTasks(tour: Tour): Promise<void> {
  // If the count can't be read, it is taken as 1, so the notice is skipped and the tour goes on
  // instead of getting stuck.
  const count = await getPromotionShownCount(PromotionID.TaskFleBetaShown).catch(() => 1);
  if (count > 0) tour.next();
  else tour.presentModal(TaskFleBeta);
}

/**
 * Asks for no more than the ID and the two permissions that `openWrittenNote` checks, for up to 20
 * notes.
 */
const latestNotesQuery = gql(`query LatestNotes {
  NotesNotInTrash(orderBy: updated, pageInfo: { pageSize: 20 }) {
    list { id CommandPolicy { canTag canUpdateMetadata } }
  }
}`);
/** Opens a note in which all buttons work. They don't in a new one, which is created only with its first letter. */
async function openWrittenNote(tour: Tour): Promise<void> {
  // A failed query is treated like an empty result: the tour goes on with a new note.
  const latest = await latestNotesQuery.execute().catch((error) => {
    logger.warn('The latest notes aren’t known', error);
    return null;
  });
  // Takes the first note in the query's order that allows both; one that allows only tags is
  // passed over.
  const note = latest?.find(
    ({ CommandPolicy: { canTag, canUpdateMetadata } }) => canTag && canUpdateMetadata,
  );
  const { title, content } = fullMicrotemplateData.todoList!;
  if (note) tour.openNote(note.id, { hideKeyboardOnOpen: true });
  else await tour.newNote({ hideKeyboardOnOpen: true, label: title(), noteContent: content() });
}
export const remindersFlow: Flow = {
  series: (tour) => [
    () => {
      // Registered before `openWrittenNote`, which may open an existing note or make one; both
      // lead to the same orblet.
      tour.onEditorOpen(() => tour.showOrblet(OrbletLocation.NoteCreateOverflowMenu));
      void openWrittenNote(tour);
    },
    () => pointAt(tour, TooltipLocation.EditorActionSheetReminder, 'reminder', { ...blocking, delay: 75 }),
    () => tour.showOrblet(OrbletLocation.EditorActionSheetReminder),
  ],
  onComplete: mark(PromotionID.PersonalizationReminderFlowShown),
};
export const tagsFlow: Flow = {
  series: (tour) => [
    () => {
      tour.onEditorOpen(() => {
        // The bubble explains the button while the orblet marks the same place.
        pointAt(tour, TooltipLocation.NoteCreateTag, 'tags', blocking);
        tour.showOrblet(OrbletLocation.NoteCreateTag);
      });
      void openWrittenNote(tour);
    },
    () => {
      // The orblet of the first step would otherwise remain during the clip; the last step shows
      // it again.
      tour.hideOrblet();
      showClip(tour, 'tags');
    },
    () => tour.showOrblet(OrbletLocation.NoteCreateTag),
  ],
  onComplete: mark(PromotionID.PersonalizationTagFlowShown),
};

/** Points at a section of the drawer, with all others dimmed. */
const drawerTour = (
  section: 'Notebooks' | 'Shortcuts',
  name: FeatureTooltipName & TourClipName,
): Flow['series'] =>
  function series(tour) {
    // A section key dims the others, and null lifts the dimming.
    const light = (data: CollectionListSectionKey | null) =>
      tour.dispatch({ type: OnboardingActionTypes.SetWindowOverlay, data });
    return [
      () => {
        // The drawer has to be open before anything can point at a section inside it.
        tour.navigator.drawer.set(true);
        light(CollectionListSectionKeys[section]);
        pointAt(tour, TooltipLocation[`Nav${section}`], name, { blockingOverlayColor: Colors.Gray97 });
      },
      () => showClip(tour, name),
      () => {
        // Lifted before the user's own try, so that the whole drawer is visible again.
        light(null);
        // Has its use if the drawer was closed since the first step.
        tour.navigator.drawer.set(true);
        tour.showOrblet(OrbletLocation[`Nav${section}`]);
      },
    ];
  };
export const notebooksFlow: Flow = {
  series: drawerTour('Notebooks', 'notebooks'),
  onComplete: mark(PromotionID.PersonalizationNotebookFlowShown),
};
/**
 * Has no `onComplete`, so unlike the notebook tour it marks no promotion.
 */
export const shortcutsNavFlow: Flow = { series: drawerTour('Shortcuts', 'shortcuts') };

export const snarferFlow: Flow = {
  // The clip is the whole tour: its `onNext` finds no further step and ends it.
  series: (tour) => [() => showClip(tour, 'clipper')],
  onComplete: mark(PromotionID.PersonalizationClipperFlowShown),
};
export const editorFlow: Flow = {
  series: editorSeries,
  onComplete: mark(PromotionID.PersonalizationEditorFlowShown),
};
export const tagsListFlow: Flow = {
  series: (tour) => [
    () => {
      tour.navigator.root.navigate('TagList');
      // Leaves the tag list 300 ms to appear. The tour's own timer is used, because it is dropped
      // if the tour ends first.
      tour.after(300, () => tour.showOrblet(OrbletLocation.TagsListCreateTag));
    },
  ],
};
export const notebookCreationFlow: Flow = {
  series: (tour) => [
    () => {
      tour.navigator.root.navigate('NotebookEditingStack');
      // As the last step's answer, this ends the tour at once: it serves just to open the screen.
      return 'continue';
    },
  ],
};
export const reminderCreationFlow: Flow = {
  series: (tour) => [
    () => {
      tour.addReminder();
      // Ends the tour right after the request, without waiting for the reminder.
      return 'continue';
    },
  ],
};
