/*
 * Shows the user's tasks as one list with search, tabs and filters above it. The tasks asked for
 * with the filters are narrowed by search and filters, pass through the ticking state, and are
 * then turned into rows for the chosen tab. Search, tab and filters live in the shared context and
 * change only through its dispatch, so the list needs a provider around it. As long as the tasks
 * are unknown the rows stay undefined, which is how the list tells waiting from having nothing to
 * show.
 */
import { useCallback, useContext, useEffect, useMemo, useState } from 'react';
import { Keyboard, useWindowDimensions, View } from 'react-native';
import { useShowNoteEditor, useShowTaskEditor } from '../../app/shell/accessors';
import { onMinute, useTransitionSafePush } from '../../data';
import { TaskStatus } from '../../data/schemaEnums.generated';
import { I18NTable, textsOf, translate } from '../../i18n';
import {
  column,
  EmptyStateContent,
  HeaderTextButton,
  SearchInputBar,
  showAlert,
  showToast,
  space,
  TabComponent,
  TooltipAnchor,
  TooltipLocation,
  useFontScale,
  useLatest,
  useTheme,
} from '../../kit';
import { TitledList } from '../../notes/TitledList';
import { logger } from '../operations/log';
import { deleteCompletedTasks, resetCompletedTasks } from '../operations/tasks';
import { TabSelectedType, TasksKingdomContext } from '../state';
import type { ListedTask } from './documents';
import { FilterPills, isNarrowed } from './filters';
import { headRowHeight, NoteHeadRow, SectionHeadRow } from './HeadRow';
import { hasCompleted, narrowed, type Row, rowsOf } from './rows';
import { TaskRow, taskRowHeight } from './TaskRow';
import { TasksToCome } from './TasksToCome';
import { useTasks, useTicking } from './useTasks';

const text = textsOf('Tasks');
const tabs = [
  { id: 'byNote', tab: TabSelectedType.ByNote },
  { id: 'byDate', tab: TabSelectedType.ByDate },
  { id: 'flagged', tab: TabSelectedType.Flagged },
] as const;

/** The current time, updated every minute, since a task may become overdue. */
function useMinute(): number {
  // Date.now is passed uncalled, so React reads the clock only for the first render.
  const [minute, setMinute] = useState(Date.now);
  // What onMinute returns becomes the effect's cleanup, and the empty dependencies keep it to one
  // registration while the component is mounted.
  useEffect(() => onMinute(() => setMinute(Date.now())), []);
  return minute;
}

export function TaskList() {
  const [{ filters, searchValue, tabSelectedIndex }, dispatch] = useContext(TasksKingdomContext);
  const push = useTransitionSafePush();
  const showNote = useShowNoteEditor();
  const fontScale = useFontScale();
  const now = useMinute();
  const { data, error } = useTasks(filters);
  // The filters are used twice: for the question to the data layer and again here. The answer may
  // hold more than was chosen, for example tasks whose day differs in their own time zone.
  const found = useMemo(
    () => data && narrowed(data, { search: searchValue, filters }),
    [data, searchValue, filters],
  );
  const { shown, turned, tick } = useTicking(found);
  // The minute is a dependency, so the rows are built anew as time passes and a task can move to
  // another section without any new data.
  const rows = useMemo(() => shown && rowsOf(tabSelectedIndex, shown, now), [tabSelectedIndex, shown, now]);

  // Read through a ref, so that edit keeps its identity when data or ticks change. The task rows
  // are memoized and would otherwise all be drawn again for a new handler.
  const latest = useLatest({ data, turned });
  const edit = useCallback(
    ({ parent: { id, label }, ...shown }: ListedTask) => {
      // A task that was just ticked is still shown as it was before, and may have left the list.
      const { data, turned } = latest.current;
      // Looks in the unnarrowed data, so a task that no longer fits the search is still found with
      // its newest values.
      const task = data?.find((one) => one.id === shown.id);
      // The newest status wins. If an open task was ticked and has left the data, its row still
      // says open, but its id is in turned, so the editor gets it as completed.
      const status = task?.status ?? (turned.has(shown.id) ? TaskStatus.Completed : shown.status);
      // Later spreads win: fresh fields replace those of the row, and the status worked out above
      // replaces both. A task that isn't found adds nothing.
      push('TaskEditor', { task: { ...shown, ...task, status, note: { id, label } } });
    },
    [push, latest],
  );
  const renderRow = (row: Row) => {
    if (row.kind === 'section')
      return <SectionHeadRow title={text(row.title)} isLate={row.id === 'overdue'} />;
    if (row.kind === 'note')
      return (
        <NoteHeadRow
          note={row}
          count={row.tasks.length}
          isFirst={row.isFirst}
          onPress={() => void showNote(row.id)}
          onShowOptions={
            hasCompleted(row.tasks)
              ? () => push('ActionSheet', { sections: completedSections(row.tasks) })
              : undefined
          }
        />
      );
    return (
      <TaskRow
        task={row.task}
        hides={row.hides}
        isLast={row.isLast}
        isTurned={turned.has(row.id)}
        minute={now}
        onTick={tick}
        onPress={edit}
      />
    );
  };
  // Heights are worked out for the width of the column, not of the window, once the window is
  // wider than the column may be.
  const width = Math.min(useWindowDimensions().width, column.maxWidth);
  // Must agree with what renderRow draws for the same kind of row. It changes only with the type
  // size or the width, since nothing else outside the row counts.
  const rowHeight = useCallback(
    (row: Row) =>
      row.kind === 'task' ? taskRowHeight(row, fontScale, width) : headRowHeight(row, fontScale, width),
    [fontScale, width],
  );

  // An error after tasks have arrived doesn't count as a failure here; the rows already known
  // stay.
  const hasFailed = !!error && !data;
  return (
    <TitledList
      title={translate(I18NTable.Collections, 'tasks')}
      header={
        <>
          <SearchInputBar
            elementLabel={searchValue}
            placeholder={text('findTasks')}
            shouldRenderSearchBarMockTouchable
            style={{ marginBottom: space.sm }}
            onChangeText={(value) => dispatch({ type: 'SetSearchValue', value })}
          />
          <TooltipAnchor tooltipLocation={TooltipLocation.TasksTabs} style={{ flex: 0 }}>
            <TabComponent
              accessibilityLabel={translate(I18NTable.Collections, 'tasks')}
              tabs={tabs.map(({ id }) => ({ id, tabLabel: text(id) }))}
              defaultSelectedTabId={tabSelectedIndex}
              onNavigate={(id) => {
                Keyboard.dismiss();
                // The ids come from the same tabs array that is searched here, so one is found.
                dispatch({ type: 'SetTabSelected', value: tabs.find((one) => one.id === id)!.tab });
              }}
            />
          </TooltipAnchor>
          <FilterPills filters={filters} dispatch={dispatch} />
        </>
      }
      data={rows ?? []}
      keyOf={keyOf}
      rowHeight={rowHeight}
      renderItem={renderRow}
      empty={
        rows ? (
          <NoTasks tab={tabSelectedIndex} isNarrowed={searchValue !== '' || isNarrowed(filters)} />
        ) : (
          <TasksToCome />
        )
      }
      hasFailed={hasFailed}
    />
  );
}
/**
 * The kind is part of the key because a note, a section and a task may have the same id.
 */
const keyOf = ({ kind, id }: Row) => `${kind} ${id}`;

function NoTasks({ tab, isNarrowed }: { tab: TabSelectedType; isNarrowed: boolean }) {
  const { emptyTasksSrc, emptySearchSrc } = useTheme().emptyStateAssets;
  // Narrowing comes first: an empty flagged tab with a search says that nothing was found, not
  // that nothing is flagged. Each kind needs both a Title and a Description text, and only
  // emptyTasks offers the button for a new task.
  const kind = isNarrowed ? 'noTasksFound' : tab === TabSelectedType.Flagged ? 'emptyFlagged' : 'emptyTasks';
  const showTaskEditor = useShowTaskEditor();
  return (
    <View>
      <EmptyStateContent
        image={isNarrowed ? emptySearchSrc() : emptyTasksSrc()}
        mainText={text(`${kind}Title`)}
        secondaryText={text(`${kind}Description`)}
        {...(kind === 'emptyTasks' && {
          buttonView: (
            <HeaderTextButton isBold onPress={() => void showTaskEditor()} style={{ marginTop: space.sm }}>
              {text('newTask')}
            </HeaderTextButton>
          ),
        })}
      />
    </View>
  );
}

/** What can be done with a note's completed tasks together. */
function completedSections(tasks: readonly ListedTask[]) {
  const note = { taskGroups: [{ noteLevelID: '', tasks }] };
  // The operations get all tasks of the row, open ones too, but the question names only the
  // completed: with three open and two completed, N is 2.
  const N = tasks.filter(({ status }) => status === TaskStatus.Completed).length;
  // Deletion is the one choice that asks first; nothing is deleted until the alert's second button
  // is pressed.
  const remove = () =>
    showAlert(text('deleteCompletedTasksTitle', { N }), text('deleteTaskDescription'), [
      { text: translate(I18NTable.Alert, 'alertCancelButtonTitle'), style: 'cancel' },
      {
        text: translate(I18NTable.Alert, 'alertDeleteButtonTitle'),
        style: 'destructive',
        // The alert doesn't wait for the promise, so a failure has to be caught here to be logged
        // and told to the user.
        onPress: () =>
          void deleteCompletedTasks(note).catch((error) => {
            logger.error('Deleting completed tasks', error);
            showToast({ data: text('taskChangeFailed'), position: 'bottom' });
          }),
      },
    ]);
  return [
    {
      key: 'completed',
      data: [
        {
          key: 'reopen',
          title: text('reopenCompletedTasks'),
          onDismissAfterPress: () => resetCompletedTasks(note, false),
        },
        {
          key: 'clear',
          title: text('reopenAndClearCompletedTasks'),
          onDismissAfterPress: () => resetCompletedTasks(note, true),
        },
        {
          key: 'delete',
          title: text('deleteCompletedTasks'),
          isDestructive: true,
          onDismissAfterPress: remove,
        },
      ],
    },
  ];
}
