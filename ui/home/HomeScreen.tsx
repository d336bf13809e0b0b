import { useContext, useEffect, useMemo, useRef, useState } from 'react';
import { GettingStartedContext } from '../app/shell/later';
import { useBar } from '../app/shell/useBar';
import {
  endMeasurement,
  featuresEnabled,
  getHeaderBackgroundMediaQuery,
  getHomeBoardQuery,
  MetricName,
  recordClientEvent,
  useBeginMeasurement,
  useCalendarWidgetEnabledG,
  useSubscription,
  useSubscriptionWithMeasurement,
} from '../data';
import { useNavigation } from '../kit';
import { useReportAppUIReadyMetric } from '../notes/uiReadyMetric';
import { HomeScrollViewWrapper } from './frame/HomeScrollViewWrapper';
import { HomeContext } from './HomeContext';
import { isSupportedWidget, MAX_HOME_WIDGETS, widgetsOf } from './widgets';

/** How long Home waits for its board before it counts as empty. */
const BOARD_LOADING_TIMEOUT = 10_000;

/** The first screen of the day. */
export function HomeScreen() {
  useBar(null);
  const navigation = useNavigation<'Home'>();
  const [{ tempBgImage, bgImage, tempHeaderBgUrl }, { boardID }, dispatch] = useContext(HomeContext);
  const displayLoad = useBeginMeasurement(MetricName.HomeScreenDisplayLoad);

  const id = { id: boardID ?? '' };
  const {
    result: { data: board, loading },
  } = useSubscriptionWithMeasurement(
    { parentMeasurement: displayLoad },
    getHomeBoardQuery,
    { ...id, maxWidgets: MAX_HOME_WIDGETS },
    undefined,
    !boardID,
  );
  const background = useSubscription(getHeaderBackgroundMediaQuery, id, undefined, !boardID);
  const boardBgUrl = background.data?.url ?? null;

  const [isWaiting, setIsWaiting] = useState(true);
  useEffect(() => {
    const timer = setTimeout(() => setIsWaiting(false), BOARD_LOADING_TIMEOUT);
    return () => clearTimeout(timer);
  }, []);
  const isLoading = loading || (isWaiting && !boardID);

  const { isEligible: hasChecklist } = useContext(GettingStartedContext);
  const [isCalendarForced] = useCalendarWidgetEnabledG();
  const isCalendarOn = featuresEnabled.calendarWidget || isCalendarForced;
  const sorted = useMemo(
    () =>
      widgetsOf(board).filter(({ widgetType }) =>
        isSupportedWidget(widgetType, { isCalendarOn, hasChecklist }),
      ),
    [board, isCalendarOn, hasChecklist],
  );
  const enabled = useMemo(() => sorted.filter(({ isEnabled }) => isEnabled), [sorted]);

  useEffect(() => {
    dispatch({ type: 'SetHomeInitialRenderTime', value: Date.now() });
    dispatch({ type: 'SetNumFLETooltipsShown', value: 0 });
  }, [dispatch]);
  useEffect(() => dispatch({ type: 'SetSortedWidgets', value: sorted }), [dispatch, sorted]);
  useEffect(() => {
    if (boardBgUrl) dispatch({ type: 'SetHeaderBgUrl', value: boardBgUrl });
  }, [dispatch, boardBgUrl]);

  const { reportAppUIReadyMetric } = useReportAppUIReadyMetric();
  const isTold = useRef(false);
  useEffect(() => {
    if (isLoading || isTold.current) return;
    isTold.current = true;
    endMeasurement(displayLoad);
    reportAppUIReadyMetric();
    recordClientEvent({ category: 'home', action: 'home-board-loaded', label: 'home-widget-board-loaded' });
  }, [isLoading, displayLoad, reportAppUIReadyMetric]);

  return (
    <HomeScrollViewWrapper
      enabledWidgets={enabled}
      backgroundImageSrc={tempBgImage ?? bgImage}
      headerBgUrl={tempHeaderBgUrl ?? boardBgUrl}
      onPressIconAndFooter={() => navigation.navigate('HomeCustomizeStack', { isBackButtonVisible: true })}
      isLoading={isLoading}
    />
  );
}
