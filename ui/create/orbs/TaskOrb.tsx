/*
 * Draws the orb for a new task inside the anchor that receives the shifts below. It takes its
 * press handler straight from the creation actions and not from the shared item hook, so a press
 * doesn't go through the closing of a menu.
 */
import { NoteEventCreationButtonLabels } from '../../data';
import { I18NTable, translate } from '../../i18n';
import { TaskIcon, useTheme } from '../../kit';
import { useCreateButtonActions } from '../actions';
import { ButtonItem } from '../ButtonItem';
import { TaskAnchor } from '../TaskAnchor';

/**
 * Made once, so each render hands the anchor the same object.
 */
const shifts = { 2: { side: -90 }, 3: { side: -60, pointer: 63 } };

export function TaskOrb() {
  const { purpleOrbColor, purpleOrbPressedColor, iconColor } = useTheme().orbsCreationButton;
  const { task } = useCreateButtonActions(NoteEventCreationButtonLabels.Orbs);
  return (
    <TaskAnchor shifts={shifts}>
      <ButtonItem
        icon={TaskIcon}
        iconColor={iconColor}
        color={purpleOrbColor}
        pressedColor={purpleOrbPressedColor}
        accessibilityLabel={translate(I18NTable.MainNavigation, 'task')}
        onPress={task}
      />
    </TaskAnchor>
  );
}
