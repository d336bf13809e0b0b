/*
 * Shows the notes widget with a recent and a suggested tab, and records what the user does in it.
 * Each tab subscribes to its own list and hands it to the same strip of note cards, with null for
 * not known yet. The widget also measures its own place on the board and passes it to the hint
 * that is drawn with its contents.
 */
import { useMemo, useState } from 'react';
import { useShowNoteList } from '../../app/shell/accessors';
import {
  MetricName,
  NoteListQuery,
  notesQueryPaged,
  useIsInternetReachable,
  useSubscription,
  WidgetSelectedTab,
} from '../../data';
import { textsOf } from '../../i18n';
import { HorizontalNoteList, type NoteStripReports } from '../cards/HorizontalNoteList';
import { useWayToAll, Widget, WidgetOptionKeys } from '../frame/Widget';
import { WidgetTabView } from '../frame/WidgetTabView';
import { NotesHint } from '../hints/hints';
import { useWidgetEvents } from '../widgetEvents';
import { MAX_HOME_CARDS, type WidgetProps } from '../widgets';
import { homeSearchExNotesQuery } from './documents';

const text = textsOf('Home');

export function NotesWidget(props: WidgetProps) {
  const record = useWidgetEvents(props, 'Notes', 'notes');
  const showNoteList = useShowNoteList();
  const goToAll = () => showNoteList(NoteListQuery.allNotesQuery());
  // Kept until record changes, so that the tab contents and their callbacks stay the same when the
  // widget redraws, for instance after a new layout is measured.
  const tabs = useMemo(() => {
    const reportsOf = (selectedTab: WidgetSelectedTab): NoteStripReports => ({
      onCreateNew: () => record('create-note-card', { selectedTab }),
      onGoToAll: () => record('all-notes-card>go-to-all-notes', { selectedTab }),
      // Recorded positions start at 1: the card with index 0 is reported as 1.
      onOpenNote: (index, noteId) =>
        record('select-note', { selectedTab, withinWidgetIndex: index + 1, noteId }),
    });
    const { Recent, Suggested } = WidgetSelectedTab;
    return {
      [Recent]: {
        label: text('widgetNotesRecentTab'),
        content: <RecentNotesTab {...reportsOf(Recent)} />,
      },
      [Suggested]: {
        label: text('widgetNotesSuggestedTab'),
        content: <SuggestedNotesTab {...reportsOf(Suggested)} />,
      },
    };
  }, [record]);
  // The widget's place and size as last laid out, for the hint. Until the first layout event it is
  // all zeros, and the hint is given those.
  const [frame, setFrame] = useState({ y: 0, height: 0 });
  const wayToAll = useWayToAll(WidgetOptionKeys.GoToAllNotes, 'goToAllNotes', goToAll, () =>
    record('overflow>go-to-all-notes'),
  );
  return (
    <Widget
      {...props}
      {...wayToAll}
      onLayout={({ nativeEvent }) => setFrame(nativeEvent.layout)}
      renderContent={() => (
        <>
          <NotesHint frame={frame} />
          <WidgetTabView
            widgetData={props.widgetData}
            tabMap={tabs}
            onTabChange={(selectedTab, newTabSelected) =>
              record('select-tab', { selectedTab, newTabSelected })
            }
          />
        </>
      )}
    />
  );
}

function RecentNotesTab(reports: NoteStripReports) {
  // Asks for no more notes than the strip may show. While there is no data the strip gets null,
  // not an empty list, so it can tell waiting from having no notes.
  const { data } = useSubscription(notesQueryPaged, { pageSize: MAX_HOME_CARDS });
  return (
    <HorizontalNoteList
      {...reports}
      notes={data?.list ?? null}
      performanceMetric={MetricName.HomeRecentNotesAggregatedLoad}
    />
  );
}

function SuggestedNotesTab(reports: NoteStripReports) {
  // Anything but a definite yes counts as offline, including the time before the state is known.
  // Once the network is reachable the skip ends and the search runs.
  const isOffline = useIsInternetReachable() !== true;
  const { data } = useSubscription(
    homeSearchExNotesQuery,
    { maxResults: MAX_HOME_CARDS },
    { skip: isOffline },
  );
  // Three cases: no data yet gives null, an answer without a result set gives an empty list, and
  // otherwise the notes of the first result set are shown.
  return <HorizontalNoteList {...reports} notes={data ? (data[0]?.results ?? []) : null} />;
}
