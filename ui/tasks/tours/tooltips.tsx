/** What the tour of tasks says at its three places. */
import { useContext } from 'react';
import { next } from '../../base/onboardingFlow';
import { textsOf } from '../../i18n';
import {
  type Progress,
  SeriesTooltipBody,
  SimpleTooltipBody,
  TooltipContext,
  TooltipLocation,
} from '../../kit';

const text = textsOf('Tasks');

/**
 * A hook, so the components call it while rendering. Only the returned function acts: it hides the
 * hint before the flow moves on, which may show the next one.
 */
function useGoOn(location: TooltipLocation): () => void {
  const { hideTooltip } = useContext(TooltipContext);
  return () => {
    hideTooltip(location);
    next();
  };
}

interface Props {
  progress: Progress;
}
/**
 * The location comes with the props and must be the one the hint was shown at, or the wrong hint
 * is hidden. The other two steps name theirs themselves, in line with the series.
 */
export const NewButtonTourTooltip = ({ location, progress }: Props & { location: TooltipLocation }) => (
  <SeriesTooltipBody
    title={text('tooltipTaskTourFirstStepTitle')}
    body={text('tooltipTaskTourFirstStepBody')}
    progress={progress}
    onNext={useGoOn(location)}
  />
);
export const DrawerTourTooltip = ({ progress }: Props) => (
  <SeriesTooltipBody
    title={text('tooltipTaskTourSecondStepTitle')}
    body={text('tooltipTaskTourSecondStepBody')}
    progress={progress}
    onNext={useGoOn(TooltipLocation.NavTasks)}
  />
);
/**
 * The last step, so it brings its own text for the button.
 */
export const EditorInserButtonTooltip = ({ progress }: Props) => (
  <SeriesTooltipBody
    title={text('tooltipTaskTourThirdStepTitle')}
    body={text('tooltipTaskTourThirdStepBody')}
    nextButtonText={text('tooltipTaskTourThirdStepDoneButton')}
    progress={progress}
    onNext={useGoOn(TooltipLocation.InsertButton)}
  />
);

/**
 * Each name is also the key of its text.
 */
export type TaskHint = 'tooltipDefaultTaskNote' | 'tooltipTaskMetadata' | 'tooltipTaskTabs';
/** One hint by itself, which goes at a touch. */
export function TaskHintTooltip({ location, hint }: { location: TooltipLocation; hint: TaskHint }) {
  return <SimpleTooltipBody body={text(hint)} onPress={useGoOn(location)} />;
}
