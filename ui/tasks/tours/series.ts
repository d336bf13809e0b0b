/** The steps of the tours of tasks. Each shows a hint, which goes on to the next step itself. */
import { useContext } from 'react';
import { logAndDiscardError } from '../../../core/logger';
import { useNavigator } from '../../app/navigation/controller';
import { useShowNewNoteEditor } from '../../app/shell/accessors';
import { PromotionID } from '../../data/promotionIDs';
import { updatePromotionStatus } from '../../data/promotions';
import { TooltipContext, TooltipLocation } from '../../kit';
import {
  DrawerTourTooltip,
  EditorInserButtonTooltip,
  NewButtonTourTooltip,
  type TaskHint,
  TaskHintTooltip,
} from './tooltips';

/** May answer what is to be done when the tour leaves the step. */
export type FlowStep = () => (() => void) | undefined;

const TOUR_STEPS = 3;
const progressOf = (completedSteps: number, totalSteps = TOUR_STEPS) => ({
  progress: { completedSteps, totalSteps },
});

function useHint(location: TooltipLocation, hint: TaskHint, promotion: PromotionID): readonly FlowStep[] {
  const { showTooltip, hideTooltip } = useContext(TooltipContext);
  return [
    () => {
      void updatePromotionStatus(promotion);
      showTooltip(location, TaskHintTooltip, { componentProps: { location, hint } });
      return () => hideTooltip(location);
    },
  ];
}
export const useTaskTabsSeries = () =>
  useHint(TooltipLocation.TasksTabs, 'tooltipTaskTabs', PromotionID.TaskTooltipTabShown);
export const useTaskEditorMetadataSeries = () =>
  useHint(
    TooltipLocation.TasksEditorMetadata,
    'tooltipTaskMetadata',
    PromotionID.TaskTooltipEditorMetadataShown,
  );
export const useTaskEditorDefaultTaskNoteSeries = () =>
  useHint(
    TooltipLocation.TasksEditorDefaultTaskNote,
    'tooltipDefaultTaskNote',
    PromotionID.TaskTooltipEditorDefaultTaskNoteShown,
  );

function useDrawerStep(completedSteps: number, totalSteps?: number): FlowStep {
  const { drawer } = useNavigator();
  const { showTooltip, hideTooltip } = useContext(TooltipContext);
  return () => {
    drawer.set(true);
    const componentProps = progressOf(completedSteps, totalSteps);
    showTooltip(TooltipLocation.NavTasks, DrawerTourTooltip, { componentProps });
    return () => {
      hideTooltip(TooltipLocation.NavTasks);
      drawer.set(false);
    };
  };
}
export function useTaskDrawerSeries(): readonly FlowStep[] {
  const showInDrawer = useDrawerStep(0, 1);
  return [
    () => {
      void updatePromotionStatus(PromotionID.TaskTooltipDrawerShown);
      return showInDrawer();
    },
  ];
}
/** From the button for new notes over the drawer into a note. */
export function useTaskIntroTourSeries(): readonly FlowStep[] {
  const showInDrawer = useDrawerStep(1);
  const showNewNoteEditor = useShowNewNoteEditor();
  const { showTooltip, hideTooltip } = useContext(TooltipContext);
  const [button, insert] = [TooltipLocation.TasksNewNoteButton, TooltipLocation.InsertButton];
  return [
    () => {
      void updatePromotionStatus(PromotionID.TaskFleIntroShown);
      const componentProps = { location: button, ...progressOf(0) };
      showTooltip(button, NewButtonTourTooltip, { componentProps });
      return () => hideTooltip(button);
    },
    showInDrawer,
    () => {
      void logAndDiscardError(showNewNoteEditor(), 'The tour of tasks could not open a note');
      showTooltip(insert, EditorInserButtonTooltip, { componentProps: progressOf(2) });
      return () => hideTooltip(insert);
    },
  ];
}
