/** When the tours of tasks may begin. The registry of tours reads these records. */
import { useContext, useEffect } from 'react';
import { useNavigationState } from '../../app/navigation/controller';
import { getNavigationData } from '../../app/shell/appTree';
import { FlowManagerContext, Flows, OnboardingGateContext } from '../../app/shell/later';
import { featuresEnabled } from '../../data/features';
import { PromotionID } from '../../data/promotionIDs';
import { useHasSeenPromotion } from '../../data/promotions';
import { isTesting } from '../../kit';
import type { Candidate, Flow } from '../../onboarding/flows/flow';
import { FleFlow, TasksKingdomContext } from '../state';
import {
  useTaskDrawerSeries,
  useTaskEditorDefaultTaskNoteSeries,
  useTaskEditorMetadataSeries,
  useTaskIntroTourSeries,
  useTaskTabsSeries,
} from './series';

/** While there are no tasks, everything about them counts as seen. */
const useHasSeen = (id: PromotionID, untilKnown = false) =>
  useHasSeenPromotion(id, untilKnown, !featuresEnabled.tasks);

/** With `isLate`, the request is cleared only after the current work. */
function useTaskFlow(isAskedFor: boolean, series: Flow['series'], isLate = false): Candidate {
  // The request lives in the shared state of tasks: a flow asked for there can make the candidate
  // ready, and completing or dropping it clears it there.
  const [, dispatch] = useContext(TasksKingdomContext);
  const { hasNewUserExperience, hasExistingUserSeries } = useContext(OnboardingGateContext);
  const isOtherRunning = useContext(FlowManagerContext).currentFlow !== Flows.None;
  const isWanted = featuresEnabled.tasks && isAskedFor;
  // Another running tour doesn't lower `shouldActivate` by itself; it only decides whether a
  // request that isn't free is dropped or waits.
  const isFree = !isTesting() && !hasNewUserExperience && !hasExistingUserSeries;
  // A request that can't be met now is dropped, not kept for later.
  const isDropped = isWanted && !isFree && isOtherRunning;
  // The effect keeps the state change out of rendering. The action names no flow, which clears the
  // request. During a new user's onboarding, for example, a request is dropped if another tour
  // runs, but stays if none does.
  useEffect(() => {
    if (isDropped) dispatch({ type: 'SetFleFlow' });
  }, [isDropped, dispatch]);
  const clear = () => dispatch({ type: 'SetFleFlow' });
  return {
    shouldActivate: isWanted && isFree,
    series,
    onComplete() {
      // Clearing changes the very state that made this candidate active, so a late flow leaves it
      // to a timer, after the current call stack.
      if (isLate) setTimeout(clear, 0);
      else clear();
    },
  };
}
/**
 * Undefined while no tour is asked for.
 */
const useAsked = (): FleFlow | undefined => useContext(TasksKingdomContext)[0].fleFlow;

export function useTaskDrawerFlow(): Candidate {
  const isAskedFor = useAsked() === FleFlow.Drawer;
  // Looked up even when the tour isn't asked for, since a short circuit around a hook would change
  // the order of hooks.
  const hasSeen = useHasSeen(PromotionID.TaskTooltipDrawerShown);
  return useTaskFlow(isAskedFor && !hasSeen, useTaskDrawerSeries());
}
export function useTaskEditorDefaultTaskNoteFlow(): Candidate {
  const isAskedFor = useAsked() === FleFlow.EditorDefaultTaskNote;
  const hasSeen = useHasSeen(PromotionID.TaskTooltipEditorDefaultTaskNoteShown);
  return useTaskFlow(isAskedFor && !hasSeen, useTaskEditorDefaultTaskNoteSeries(), true);
}
/**
 * Once the hint about the default note has been seen, a request for that one leads here instead,
 * so the same request can bring up either hint.
 */
export function useTaskEditorMetadataFlow(): Candidate {
  const asked = useAsked();
  const hasSeen = useHasSeen(PromotionID.TaskTooltipEditorMetadataShown);
  const hasSeenNote = useHasSeen(PromotionID.TaskTooltipEditorDefaultTaskNoteShown);
  const isAskedFor =
    asked === FleFlow.EditorMetadata || (asked === FleFlow.EditorDefaultTaskNote && hasSeenNote);
  return useTaskFlow(isAskedFor && !hasSeen, useTaskEditorMetadataSeries(), true);
}
export function useTaskTabsFlow(): Candidate {
  const asked = useAsked();
  const hasSeen = useHasSeen(PromotionID.TaskTooltipTabShown);
  const hasSeenNotice = useHasSeen(PromotionID.TaskFleBetaShown);
  // With `Kingdom` asked for, the hint waits until the notice that tasks are new has been seen;
  // `Tabs` asks for it directly.
  const isAskedFor = asked === FleFlow.Tabs || (asked === FleFlow.Kingdom && hasSeenNotice);
  return useTaskFlow(isAskedFor && !hasSeen, useTaskTabsSeries());
}

/** Whether the tour that introduces tasks may begin. */
export function useShouldShowFLE(asked: FleFlow | undefined, isInTasks: boolean): boolean {
  // These three count as seen until their status is known, so the tour can't begin too early and
  // then vanish.
  const isShown = useHasSeen(PromotionID.TaskFleIntroShown, true);
  const isLater = useHasSeen(PromotionID.TaskFleIntroRemindMe, true);
  const isNever = useHasSeen(PromotionID.TaskFleIntroDontAskAgain, true);
  if (isShown || (isLater && isNever)) return false;
  // Once the reminder is marked, the request no longer matters: being among the tasks starts the
  // tour.
  return isLater ? isInTasks : asked === FleFlow.Intro;
}
export function useTaskIntroTourFlow(): Candidate {
  const isInTasks = useNavigationState(
    (tree) => getNavigationData(tree).currentRoute?.name === 'TasksKingdom',
  );
  return useTaskFlow(useShouldShowFLE(useAsked(), isInTasks), useTaskIntroTourSeries());
}
