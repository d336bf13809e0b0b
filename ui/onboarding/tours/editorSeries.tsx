import { uuid } from '../../../core/ids';
import type { PanelKind } from '../../app/shell/noteEditorEvent';
import { featuresEnabled, recordClientEvent } from '../../data';
import { textsOf } from '../../i18n';
import {
  followWindow,
  isWindowLow,
  OrbletLocation,
  type Progress,
  SimpleTooltipBody,
  TooltipLocation,
} from '../../kit';
import { OnboardingActionTypes } from '../firstRun/personalization';
import type { Series } from '../flows/flow';
import type { Tour } from '../flows/tour';
import { FeatureTooltip, type FeatureTooltipName } from './FeatureTooltip';
import { CenteredTooltipOverlayScreen } from './overlayScreens';
import { closePanel, focusEditor, openPanel } from './panels';
import { pointAt } from './pointAt';

const CHECK_SHOWN_MS = 3500;
const PANEL_LEAVES_MS = 300;
const totalSteps = 6;

function Intro({ progress, close, onNext }: { progress: Progress; close(): void; onNext(): void }) {
  const goOn = () => {
    close();
    onNext();
  };
  return (
    <CenteredTooltipOverlayScreen>
      <FeatureTooltip name="intro" progress={progress} onNext={goOn} />
    </CenteredTooltipOverlayScreen>
  );
}

/** Shows people around in a note without text, which is offered templates: the one that was just made, or a new one. */
export const editorSeries = (tour: Tour): Series => {
  const owner = uuid();
  const open = { formattingBarOwner: owner, hideKeyboardOnOpen: true };
  const dim = (data: boolean) => tour.dispatch({ type: OnboardingActionTypes.TogglePanelOverlay, data });
  const showPanel = (
    panel: PanelKind,
    name: FeatureTooltipName,
    completedSteps: number,
    onSkip?: () => void,
  ) => {
    dim(true);
    openPanel(owner, panel);
    pointAt(tour, TooltipLocation[panel], name, {
      progress: { completedSteps, totalSteps },
      onSkip,
      blockingOverlayColor: 'transparent',
      delay: 75,
    });
  };
  return [
    (input) => {
      const { noteID } = (input ?? {}) as { noteID?: string };
      tour.navigator.root.popToTop();
      tour.onEditorOpen(() =>
        tour.setOverlayScreen(Intro, { progress: { completedSteps: 0, totalSteps }, onNext: tour.next }),
      );
      if (noteID) tour.openNote(noteID, open);
      else void tour.newNote(open);
    },
    () =>
      showPanel('InsertPanel', 'insertPanel', 1, () => {
        closePanel(owner, { enableToolbar: true, revealKeyboardAfterPanelDismissal: true });
        tour.close();
      }),
    () => showPanel('FormattingPanel', 'formattingPanel', 2),
    () => {
      if (!featuresEnabled.tasks) return showPanel('ListPanel', 'listPanel', 3);
      showPanel('InsertPanel', 'tasks', 3);
      // With large texts, the item for tasks is further down. Its dot brings it into sight.
      tour.showOrblet(OrbletLocation.InsertPanelTask);
      return tour.hideOrblet;
    },
    // Templates have no room above the keyboard of a phone that lies on its side.
    () => (isWindowLow() ? 'continue' : showPanel('MicrotemplatePanel', 'templatePanel', 4)),
    () => {
      // The templates vanish with the first letter, so the keyboard stays away from them.
      closePanel(owner, { enableToolbar: true, revealKeyboardAfterPanelDismissal: false });
      if (isWindowLow()) return 'continue';
      pointAt(tour, TooltipLocation.MicrotemplateToolbar, 'templateBar', {
        progress: { completedSteps: 5, totalSteps },
        blockingOverlayColor: 'transparent',
        delay: PANEL_LEAVES_MS,
      });
      // A phone turned on its side has no room for the templates.
      const end = followWindow(() => isWindowLow() && tour.next());
      tour.atEnd(end);
      return () => {
        end();
        tour.hideTooltip(TooltipLocation.MicrotemplateToolbar);
      };
    },
    () => {
      dim(false);
      tour.after(PANEL_LEAVES_MS, focusEditor);
      recordClientEvent({ category: 'help', action: 'view', label: 'obe>editor-tooltip-5-5' });
      const press = () => {
        recordClientEvent({ category: 'help', action: 'clicked', label: 'obe>editor-tooltip-5-5' });
        tour.next();
      };
      tour.showTooltip(TooltipLocation.EditorCheck, SimpleTooltipBody, {
        onPressOutside: press,
        componentProps: { body: textsOf('PersonalizationOnboarding')('doneEditing'), onPress: press },
      });
      tour.after(CHECK_SHOWN_MS, tour.next);
    },
  ];
};
