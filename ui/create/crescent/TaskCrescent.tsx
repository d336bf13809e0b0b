/*
 * Wraps the fan's task button in the anchor to which hints about tasks point.
 */
import { ButtonAction, NoteEventCreationButtonLabels } from '../../data';
import { useTheme } from '../../kit';
import { ButtonItem } from '../ButtonItem';
import { useItem } from '../items';
import { TaskAnchor } from '../TaskAnchor';

/**
 * Keyed by the number of buttons shown; a number without an entry moves nothing. With four and the
 * task at an end, the hint moves by -50 and its pointer by 50, back towards the button.
 */
const shifts = {
  2: { side: -75 },
  3: { side: -77 },
  4: { side: -50, top: -93 },
  5: { side: -35, top: -70 },
};

/** The task button of the fan. */
export function TaskCrescent() {
  const { crescentTaskColor, plusColor } = useTheme().creationButtons;
  const { icon, accessibilityLabel, onPress } = useItem(
    ButtonAction.Task,
    NoteEventCreationButtonLabels.Crescrent,
  );
  return (
    <TaskAnchor shifts={shifts}>
      <ButtonItem
        role="menuitem"
        icon={icon}
        iconColor={plusColor}
        color={crescentTaskColor}
        accessibilityLabel={accessibilityLabel}
        onPress={onPress}
      />
    </TaskAnchor>
  );
}
