/** The steps of the tours of tasks. Each shows a hint, which goes on to the next step itself. */
import { PromotionID } from '../../data/promotionIDs';
import { updatePromotionStatus } from '../../data/promotions';
import { TooltipLocation } from '../../kit';
import type { Series, Step } from '../../onboarding/flows/flow';
import type { Tour } from '../../onboarding/flows/tour';
import {
  DrawerTourTooltip,
  EditorInserButtonTooltip,
  NewButtonTourTooltip,
  type TaskHint,
  TaskHintTooltip,
} from './tooltips';

/** What a tour points at may not be there: only its `Tour` sees to it that it ends then. */
type TourSeries = (tour: Tour) => Series;

/**
 * The length of the intro tour; the hint that stands alone in the drawer passes 1 instead.
 */
const TOUR_STEPS = 3;
const progressOf = (completedSteps: number, totalSteps = TOUR_STEPS) => ({
  progress: { completedSteps, totalSteps },
});

/**
 * Takes the place, the text and the promotion first, then gives a function to be used as a hook,
 * whose result builds a series of one step when it gets the tour.
 */
const hint =
  (location: TooltipLocation, hint: TaskHint, promotion: PromotionID) => (): TourSeries => (tour) => [
    () => {
      // Marked when the hint is shown, not when it is touched, and without waiting for the result.
      void updatePromotionStatus(promotion);
      tour.showTooltip(location, TaskHintTooltip, { componentProps: { location, hint } });
    },
  ];
export const useTaskTabsSeries = hint(
  TooltipLocation.TasksTabs,
  'tooltipTaskTabs',
  PromotionID.TaskTooltipTabShown,
);
export const useTaskEditorMetadataSeries = hint(
  TooltipLocation.TasksEditorMetadata,
  'tooltipTaskMetadata',
  PromotionID.TaskTooltipEditorMetadataShown,
);
export const useTaskEditorDefaultTaskNoteSeries = hint(
  TooltipLocation.TasksEditorDefaultTaskNote,
  'tooltipDefaultTaskNote',
  PromotionID.TaskTooltipEditorDefaultTaskNoteShown,
);

const drawerStep =
  (tour: Tour, completedSteps: number, totalSteps?: number): Step =>
  () => {
    const { drawer } = tour.navigator;
    // The drawer is opened first, as the hint points at an entry inside it.
    drawer.set(true);
    const componentProps = progressOf(completedSteps, totalSteps);
    tour.showTooltip(TooltipLocation.NavTasks, DrawerTourTooltip, { componentProps });
    // Closes the drawer again when the step's caller runs it.
    return () => drawer.set(false);
  };
export const useTaskDrawerSeries = (): TourSeries => (tour) => {
  const showInDrawer = drawerStep(tour, 0, 1);
  return [
    () => {
      void updatePromotionStatus(PromotionID.TaskTooltipDrawerShown);
      // The result must be passed on, or the function that closes the drawer would be lost.
      return showInDrawer();
    },
  ];
};
/** From the button for new notes over the drawer into a note. */
export const useTaskIntroTourSeries = (): TourSeries => (tour) => [
  () => {
    // Marked at the first step, so a tour that is broken off halfway counts as seen.
    void updatePromotionStatus(PromotionID.TaskFleIntroShown);
    const location = TooltipLocation.TasksNewNoteButton;
    const componentProps = { location, ...progressOf(0) };
    tour.showTooltip(location, NewButtonTourTooltip, { componentProps });
  },
  drawerStep(tour, 1),
  () => {
    const componentProps = progressOf(2);
    // The callback is registered before the note is made, so that the opening of the editor can't
    // be missed.
    tour.onEditorOpen(() =>
      tour.showTooltip(TooltipLocation.InsertButton, EditorInserButtonTooltip, { componentProps }),
    );
    void tour.newNote();
  },
];
