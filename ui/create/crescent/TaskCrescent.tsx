import { useContext } from 'react';
import { MainStackContext } from '../../app/shell/MainStackContext';
import { NoteEventCreationButtonLabels } from '../../data';
import { I18NTable, translate } from '../../i18n';
import { TaskIcon, useTheme } from '../../kit';
import { useCreateButtonActions } from '../actions';
import { ButtonItem } from '../ButtonItem';
import { TaskAnchor } from '../TaskAnchor';

const shifts = {
  2: { side: -75 },
  3: { side: -77 },
  4: { side: -50, top: -93 },
  5: { side: -35, top: -70 },
};

/** The task button of the fan. */
export function TaskCrescent() {
  const { crescentTaskColor, plusColor } = useTheme().creationButtons;
  const { closeCreationButtonMenu } = useContext(MainStackContext);
  const { task } = useCreateButtonActions(NoteEventCreationButtonLabels.Crescrent);
  return (
    <TaskAnchor shifts={shifts}>
      <ButtonItem
        role="menuitem"
        icon={TaskIcon}
        iconColor={plusColor}
        color={crescentTaskColor}
        accessibilityLabel={translate(I18NTable.MainNavigation, 'newNoteMenuItemTitle_NewTask')}
        onPress={() => {
          closeCreationButtonMenu();
          task();
        }}
      />
    </TaskAnchor>
  );
}
