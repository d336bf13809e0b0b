/*
 * Holds the state of the task screen and sets up its bar, while the list below does the showing.
 * One reducer keeps search, tab and filters; its state and dispatch go down through the context as
 * a pair. The bar's filter button reads the same state, so it is tinted as soon as the filters
 * narrow the list.
 */
import { useReducer } from 'react';
import type { Screen } from '../../app/navigation/routes';
import { useShowNewNoteEditor, useShowTaskEditor } from '../../app/shell/accessors';
import { useBar } from '../../app/shell/useBar';
import { useTransitionSafePush } from '../../data';
import { I18NTable, textsOf, translate } from '../../i18n';
import { FilterIcon, HeaderImageButton, NewNoteIcon, OverflowButton, TaskIcon, useTheme } from '../../kit';
import { initialValue, TasksKingdomContext, tasksKingdomContextReducer } from '../state';
import { filterSections, isNarrowed } from './filters';
import { TaskList } from './TaskList';

const text = textsOf('Tasks');

/** All tasks of the user, wherever they are written. */
export const TasksKingdom: Screen = () => {
  // Kept whole, because the context's consumers take it apart as state and dispatch just as the
  // next line does.
  const shared = useReducer(tasksKingdomContextReducer, initialValue);
  const [{ filters }, dispatch] = shared;
  const push = useTransitionSafePush();
  const showTaskEditor = useShowTaskEditor();
  const showNewNoteEditor = useShowNewNoteEditor();
  const { selectionColor } = useTheme();

  const options = [
    {
      key: 'task',
      title: text('newTask'),
      image: TaskIcon,
      onDismissAfterPress: () => void showTaskEditor(),
    },
    {
      key: 'note',
      title: text('newTaskNote'),
      image: NewNoteIcon,
      onDismissAfterPress: () => void showNewNoteEditor({ taskNote: true }),
    },
  ];
  // The sheets' sections are built when a button is pressed, from the filters of the latest
  // render. The filter sheet is given dispatch and push as arguments, so it needn't read the
  // context.
  useBar({
    title: translate(I18NTable.Collections, 'tasks'),
    hasLargeTitle: true,
    buttons: (
      <>
        <HeaderImageButton
          image={FilterIcon}
          accessibilityLabel={text('filterTasks')}
          tintColor={isNarrowed(filters) ? selectionColor : undefined}
          onPress={() => push('ActionSheet', { sections: filterSections(filters, dispatch, push) })}
        />
        <OverflowButton
          accessibilityLabel={text('tasksOptions')}
          onPress={() => push('ActionSheet', { sections: [{ key: 'tasks', data: options }] })}
        />
      </>
    ),
  });
  return (
    <TasksKingdomContext.Provider value={shared}>
      <TaskList />
    </TasksKingdomContext.Provider>
  );
};
