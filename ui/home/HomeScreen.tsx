/*
 * Finds the user's board, keeps the widgets that are supported here and hands the enabled ones to
 * the scroll view. The whole supported list, disabled widgets included, also goes to the shared
 * Home state through `dispatch`. The board ID comes from the context above, so the query is
 * skipped until that is known. Effects then close the display measurement, report an empty Home as
 * ready and open the introduction when it is due.
 */
import { useEffect, useMemo, useRef, useState } from 'react';
import { useBar } from '../app/shell/useBar';
import {
  endMeasurement,
  getHomeBoardQuery,
  MetricName,
  recordClientEvent,
  useBeginMeasurement,
  useIsCalendarOn,
  useSubscriptionWithMeasurement,
} from '../data';
import { useLatest, useNavigation } from '../kit';
import { useReportAppUIReadyMetric } from '../notes/uiReadyMetric';
import { useHasChecklist } from '../onboarding/checklist/useHasChecklist';
import { useHomeBackground } from './background/useHomeBackground';
import { HomeScrollViewWrapper } from './frame/HomeScrollViewWrapper';
import { useHomeBoard, useHomeDispatch } from './HomeContext';
import { useShouldShowHomeIntro } from './introduction/useShouldShowHomeIntro';
import { isSupportedWidget } from './kinds';
import { MAX_HOME_WIDGETS, widgetsOf } from './widgets';

/** How long Home waits for its board before it counts as empty. */
const BOARD_LOADING_TIMEOUT = 10_000;

/** The first screen of the day. */
export function HomeScreen() {
  useBar(null);
  const navigation = useNavigation<'Home'>();
  const dispatch = useHomeDispatch();
  const { boardID } = useHomeBoard();
  const background = useHomeBackground();
  const displayLoad = useBeginMeasurement(MetricName.HomeScreenDisplayLoad);

  const {
    result: { data: board, loading },
  } = useSubscriptionWithMeasurement(
    { parentMeasurement: displayLoad },
    getHomeBoardQuery,
    { id: boardID ?? '', maxWidgets: MAX_HOME_WIDGETS },
    { skip: !boardID },
  );

  const [isWaiting, setIsWaiting] = useState(true);
  useEffect(() => {
    const timer = setTimeout(() => setIsWaiting(false), BOARD_LOADING_TIMEOUT);
    return () => clearTimeout(timer);
  }, []);
  // Without a board ID the query is skipped, so the timer covers that phase. Once an ID is there,
  // only the query counts, even if the ten seconds aren't over.
  const isLoading = loading || (isWaiting && !boardID);

  const hasChecklist = useHasChecklist();
  const isCalendarOn = useIsCalendarOn();
  const sorted = useMemo(
    () =>
      widgetsOf(board).filter(({ widgetType }) =>
        isSupportedWidget(widgetType, { isCalendarOn, hasChecklist }),
      ),
    [board, isCalendarOn, hasChecklist],
  );
  const enabled = useMemo(() => sorted.filter(({ isEnabled }) => isEnabled), [sorted]);

  // `useReportWidgetLoaded` measures from this start time, and holds its measurement back while
  // the time is null.
  useEffect(() => {
    dispatch({ type: 'SetHomeInitialRenderTime', value: Date.now() });
    dispatch({ type: 'SetNumFLETooltipsShown', value: 0 });
  }, [dispatch]);
  useEffect(() => dispatch({ type: 'SetSortedWidgets', value: sorted }), [dispatch, sorted]);

  const { reportAppUIReadyMetric } = useReportAppUIReadyMetric();
  const isTold = useRef(false);
  // `isLoading` can become true again, for example when the board ID arrives after the timeout.
  // The ref keeps this to one report per mount.
  useEffect(() => {
    if (isLoading || isTold.current) return;
    isTold.current = true;
    endMeasurement(displayLoad);
    recordClientEvent({ category: 'home', action: 'home-board-loaded', label: 'home-widget-board-loaded' });
  }, [isLoading, displayLoad]);
  // Only enabled widgets count: a board with three supported widgets that are all switched off is
  // empty.
  const isEmpty = !isLoading && enabled.length === 0;
  useEffect(() => {
    // Otherwise the first widget that has something to show reports this.
    if (isEmpty) reportAppUIReadyMetric();
  }, [isEmpty, reportAppUIReadyMetric]);

  const isIntroductionDue = useShouldShowHomeIntro();
  const { navigate } = useLatest(navigation).current;
  useEffect(() => {
    if (isIntroductionDue) navigate('HomeIntroductionStack');
  }, [isIntroductionDue, navigate]);

  return (
    <HomeScrollViewWrapper
      enabledWidgets={enabled}
      background={background}
      onPressIconAndFooter={() => navigation.navigate('HomeCustomizeStack', { isBackButtonVisible: true })}
      isLoading={isLoading}
    />
  );
}
