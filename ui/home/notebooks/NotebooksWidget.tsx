/*
 * Shows the notebooks widget with two tabs, recent and suggested, and records what the user does
 * in it. Both tabs work out a list of ids and hand it to the same strip, where null means not
 * known yet and an empty list means there are none. The recent tab merges the places of the latest
 * notes with the creation times of the notebooks, while the suggested tab takes the order of the
 * search result.
 */
import { useMemo } from 'react';
import { MILLIS_IN_ONE_SECOND } from '../../../core/time';
import { MetricName, useIsInternetReachable, useSubscription, WidgetSelectedTab } from '../../data';
import { textsOf } from '../../i18n';
import type { Navigation } from '../../kit';
import { useWayToAll, Widget, WidgetOptionKeys } from '../frame/Widget';
import { WidgetTabView } from '../frame/WidgetTabView';
import { useWidgetEvents } from '../widgetEvents';
import { MAX_HOME_CARDS, type WidgetProps } from '../widgets';
import { homeNotebooksQuery, homeSuggestedNotebooksQuery, latestPlacesQuery } from './documents';
import { HorizontalNotebookList, type NotebookStripReports } from './HorizontalNotebookList';

const text = textsOf('Home');
const goToAll = ({ push }: Navigation) => push('NotebookList', { isBackButtonVisible: true });

export function NotebooksWidget(props: WidgetProps) {
  const record = useWidgetEvents(props, 'Notebook', 'notebooks');
  // The tab contents are elements with callbacks inside, so they are kept until record changes.
  // Building them at each drawing would give the memoised cards new handlers and redraw them all.
  const tabs = useMemo(() => {
    const reportsOf = (selectedTab: WidgetSelectedTab): NotebookStripReports => ({
      onCreateNew: () => record('create-new-notebook', { selectedTab }),
      onGoToAll: () => record('notebooks-card>go-to-notebook-kingdom', { selectedTab }),
      // Positions are recorded from 1, so the first card, with index 0, is reported as 1.
      onOpenNotebook: (index, notebookId) =>
        record('open-notebook', { withinWidgetIndex: index + 1, selectedTab, notebookId }),
    });
    const { Recent, Suggested } = WidgetSelectedTab;
    return {
      [Recent]: {
        label: text('widgetNotebooksRecentTab'),
        content: <RecentNotebooksTab {...reportsOf(Recent)} />,
      },
      [Suggested]: {
        label: text('widgetNotebooksSuggestedTab'),
        content: <SuggestedNotebooksTab {...reportsOf(Suggested)} />,
      },
    };
  }, [record]);
  const wayToAll = useWayToAll(WidgetOptionKeys.GoToNotebooks, 'goToNotebooks', goToAll, () =>
    record('overflow>go-to-all-notebooks'),
  );
  return (
    <Widget
      {...props}
      {...wayToAll}
      renderContent={() => (
        <WidgetTabView
          widgetData={props.widgetData}
          tabMap={tabs}
          onTabChange={(selectedTab, newTabSelected) =>
            record('select-notebook-tab', { selectedTab, newTabSelected })
          }
        />
      )}
    />
  );
}

function RecentNotebooksTab(reports: NotebookStripReports) {
  const { data } = useSubscription(homeNotebooksQuery, { pageSize: MAX_HOME_CARDS });
  const { data: places } = useSubscription(latestPlacesQuery);
  // Sorts notebooks by their latest use. Say notes were updated at 900 in A, 800 in B and 700 in
  // A, while A was created at 100, B at 200 and C at 850: the sorted ids are A, C, B, A, B, A, and
  // the result is A, C, B.
  const notebooks = useMemo(() => {
    // Waits for both lists, since with one alone the cards would appear in one order and then jump
    // to another.
    if (!data || !places) return null;
    const written = places.flatMap(({ parent, updated }) =>
      parent?.id ? { id: parent.id, time: updated } : [],
    );
    // Those that an import has made together count by their notes alone, if they have any.
    const isImported = (created: number) =>
      data.list.filter((other) => Math.abs(other.created - created) < MILLIS_IN_ONE_SECOND).length > 1;
    // The filter above counts the notebook itself too, so more than one means that another was
    // made less than a second apart. With notes inside, such a notebook gets time 0 and can rise
    // through its notes alone; an empty one keeps its creation time.
    const made = data.list.map(({ id, created, childrenCount }) => ({
      id,
      time: childrenCount && isImported(created) ? 0 : created,
    }));
    const latest = [...written, ...made].sort((a, b) => b.time - a.time);
    // A Set keeps the first of equal ids, which after the descending sort is the latest use of
    // that notebook.
    return Array.from(new Set(latest.map(({ id }) => id)), (id) => ({ id }));
  }, [data, places]);
  return (
    <HorizontalNotebookList
      {...reports}
      notebooks={notebooks}
      performanceMetric={MetricName.HomeRecentNotebooksAggregatedLoad}
    />
  );
}

function SuggestedNotebooksTab(reports: NotebookStripReports) {
  // A state that isn't known yet counts as offline here, so the search is skipped until the
  // network is known to be reachable.
  const isOffline = useIsInternetReachable() !== true;
  const { data } = useSubscription(
    homeSuggestedNotebooksQuery,
    { maxResults: MAX_HOME_CARDS },
    { skip: isOffline },
  );
  return <HorizontalNotebookList {...reports} notebooks={data ? (data[0]?.results ?? []) : null} />;
}
