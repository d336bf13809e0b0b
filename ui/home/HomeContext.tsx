import { createContext, type ReactNode, useContext, useEffect, useMemo, useReducer, useRef } from 'react';
import { isFirstScreenShown } from '../base/firstScreen';
import { lateComponent } from '../base/lateComponent';
import {
  createMeasurement,
  endMeasurement,
  featuresEnabled,
  getHomeBoardIdQuery,
  useSubscription,
} from '../data';
import { type PinnedNote, useCurrentPinnedNote } from '../notes/options/pinning';
import { useReportAppUIReadyMetric } from '../notes/uiReadyMetric';
import {
  type HomeAction,
  type HomeState,
  homeContextReducer,
  initialHomeState,
  type WidgetMetric,
} from './homeState';

interface HomeBoard {
  currentPinnedNote: PinnedNote | null;
  /** Null until it is known. */
  boardID: string | null;
}
type Dispatch = (action: HomeAction) => void;

const noBoard: HomeBoard = { currentPinnedNote: null, boardID: null };
/**
 * The state that Home's screens share. It changes with each scroll. Widgets that only report something, or only need the
 * board, should use `useHomeDispatch`, `useReportWidgetLoaded` or `useHomeBoard`.
 */
export const HomeContext = createContext<readonly [HomeState, HomeBoard, Dispatch]>([
  initialHomeState,
  noBoard,
  () => {},
]);
const DispatchContext = createContext<Dispatch>(() => {});
const BoardContext = createContext(noBoard);
/** The time since which the user has been waiting for the widgets. */
export const HomeRenderTimeContext = createContext<number | null>(null);

export const useHomeDispatch = () => useContext(DispatchContext);
export const useHomeBoard = () => useContext(BoardContext);

/** Reports that a widget has something to show. For widgets that are measured, also reports once how long that took. */
export function useReportWidgetLoaded(isLoaded: boolean, metric?: WidgetMetric): void {
  const dispatch = useHomeDispatch();
  const start = useContext(HomeRenderTimeContext);
  const { reportAppUIReadyMetric } = useReportAppUIReadyMetric();
  const isTold = useRef(false);
  useEffect(() => {
    if (isLoaded) reportAppUIReadyMetric();
  }, [isLoaded, reportAppUIReadyMetric]);
  useEffect(() => {
    if (!metric || !isLoaded || start === null || isTold.current) return;
    isTold.current = true;
    endMeasurement(createMeasurement(metric, start));
    dispatch({ type: 'SetWidgetLoaded', value: metric });
  }, [metric, isLoaded, start, dispatch]);
}

/** Loaded after the first screen. */
const ReplacedTexts = lateComponent('ReplacedTexts', () =>
  import('./scratchPad/ReplacedTexts').then((file) => file.ReplacedTexts),
);
const AfterTheStart = () => isFirstScreenShown.use() && <ReplacedTexts />;

/**
 * This is above all screens, since those for arranging Home and for choosing a note need it, too. It is created anew for
 * each user.
 */
export const HomeStateProvider = ({ children }: { children: ReactNode }) =>
  featuresEnabled.home ? <Provider>{children}</Provider> : children;

function Provider({ children }: { children: ReactNode }) {
  const [state, dispatch] = useReducer(homeContextReducer, initialHomeState);
  const { data: boards } = useSubscription(getHomeBoardIdQuery);
  const boardID = boards?.[0]?.unindexed?.id ?? null;
  const pinned = useCurrentPinnedNote();
  const { id, label } = pinned ?? {};
  const board = useMemo<HomeBoard>(
    () => ({ boardID, currentPinnedNote: id === undefined ? null : { id, label: label ?? '' } }),
    [boardID, id, label],
  );
  const value = useMemo(() => [state, board, dispatch] as const, [state, board]);
  return (
    <DispatchContext.Provider value={dispatch}>
      <BoardContext.Provider value={board}>
        <HomeRenderTimeContext.Provider value={state.homeInitialRenderTime}>
          <HomeContext.Provider value={value}>
            {children}
            <AfterTheStart />
          </HomeContext.Provider>
        </HomeRenderTimeContext.Provider>
      </BoardContext.Provider>
    </DispatchContext.Provider>
  );
}
