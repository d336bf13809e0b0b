/*
 * Draws two tooltips of the tour, one at the button for new notes and one at the edit button,
 * through one shared step. Showing a step records a view, and its button records a click and hides
 * the tooltip. The flow moves on when the step unmounts, so the button doesn't call next itself.
 */
import { useContext, useEffect } from 'react';
import { recordEvent } from '../../../core/telemetry';
import { next } from '../../base/onboardingFlow';
import { type TextKey, textsOf } from '../../i18n';
import { type Progress, SeriesTooltipBody, TooltipContext, TooltipLocation } from '../../kit';

const text = textsOf('Onboarding');
type Key = TextKey<'Onboarding'>;

interface Given {
  location: TooltipLocation;
  title: Key;
  body: Key;
  button: Key;
  label: string;
}
/** However it goes away, the tour goes on. */
function StepTooltip({ location, title, body, button, label, progress }: Given & { progress: Progress }) {
  const { hideTooltip } = useContext(TooltipContext);
  useEffect(() => {
    recordEvent({ category: 'help', action: 'view', label });
    // Both labels are constants, so this cleanup runs at the unmount and not in between. A further
    // call of next in onNext would move the flow on twice.
    return () => next();
  }, [label]);
  return (
    <SeriesTooltipBody
      title={text(title)}
      body={text(body)}
      progress={progress}
      nextButtonText={text(button)}
      onNext={() => {
        recordEvent({ category: 'help', action: 'clicked', label });
        hideTooltip(location);
      }}
    />
  );
}

interface Props {
  progress: Progress;
}
export const NewNoteButtonTooltip = (props: Props) => (
  <StepTooltip
    {...props}
    location={TooltipLocation.NewNoteButton}
    title="newNoteBtnTooltipTitle"
    body="newNoteBtnTooltipDescription"
    button="next"
    label="obe>new-note-button-tooltip"
  />
);
export const EditButtonTooltip = (props: Props) => (
  <StepTooltip
    {...props}
    location={TooltipLocation.EditButton}
    title="editBtnTooltipTitle"
    body="editBtnTooltipDescription"
    button="done"
    label="obe>edit-button-tooltip"
  />
);
