import {
  type RefObject,
  Suspense,
  useContext,
  useEffect,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { type LayoutChangeEvent, StyleSheet, View } from 'react-native';
import { Boundary } from '../../base/Boundary';
import { FarBelowContext } from '../../base/back';
import { isFirstScreenShown, tellFirstScreen } from '../../base/firstScreen';
import { forgetLoaded, useLoaded } from '../../base/loading';
import { tellOfChange } from '../../base/taps';
import { pathTo, stepsBack } from '../../base/tree';
import { useLatch } from '../../base/useLatch';
import { I18NTable, textsOf, translate } from '../../i18n';
import {
  BasicButton,
  EmptyStateContent,
  host,
  type Navigation,
  NavigationContext,
  ScreenTitleContext,
  space,
  useFocusOfScreen,
  useLatest,
  useTheme,
} from '../../kit';
import { BarFrame, Header } from './BarFrame';
import { RouteKeyContext, useIsFarBelow, useIsFocused, useNavigationState } from './controller';
import type { GetScreen, Screen } from './routes';
import { steadyTaps } from './steadyTaps';

const text = textsOf('Errors');

/** The frame of the screen that the user sees. */
let screenInFront: HTMLElement | null = null;
/** The frame of the last screen that isn't transparent. */
let ground: HTMLElement | null = null;

/** Lets touches through while a screen slides away, since they are meant for the screen that appears. */
function useTouchesPass(frame: RefObject<View | null>, isFocused: boolean, isTransparent: boolean) {
  const key = useContext(RouteKeyContext);
  const isLeft = useNavigationState((tree) => !pathTo(tree, key));
  useLayoutEffect(() => {
    if (!isFocused) return;
    screenInFront = frame.current as unknown as HTMLElement | null;
    // Closing a menu changes nothing here: it has let touches through since it began to close.
    if (isTransparent || screenInFront !== ground) tellOfChange();
    if (!isTransparent) ground = screenInFront;
  }, [frame, isFocused, isTransparent]);
  useEffect(() => {
    const view = frame.current as unknown as HTMLElement | null;
    if (!isLeft || !view || !screenInFront?.isConnected) return;
    // Include all surrounding elements that slide away with it.
    let leaving = view;
    while (!leaving.parentElement!.contains(screenInFront)) leaving = leaving.parentElement!;
    leaving.inert = true;
    return () => {
      leaving.inert = false;
    };
  }, [frame, isLeft]);
}

interface Props {
  getScreen: GetScreen;
  navigation: Navigation;
  /** The screen under it shows wherever this one draws nothing. */
  isTransparent?: boolean;
  /** The screen is beside another one, which counts as the one that the user is in. */
  isBeside?: boolean;
}
/** A screen under its bar. */
export function ScreenFrame(props: Props) {
  const { rootBackgroundColor } = useTheme();
  // When a screen leaves, the app's toolbar may come back. The leaving screen must not shrink because of that.
  const isFocused = useIsFocused();
  const wasFocused = useLatest(isFocused);
  const isFarBelow = useIsFarBelow();
  // Screens below the first visible one are drawn after it, those far below only when one comes back to them.
  const isDue = useLatch((isFirstScreenShown.use() && !isFarBelow) || isFocused);
  const frame = useRef<View>(null);
  // Transparent screens handle the focus themselves.
  useFocusOfScreen(frame, isFocused && !props.isTransparent && !props.isBeside);
  useTouchesPass(frame, isFocused, props.isTransparent ?? false);
  useEffect(
    () => (isFocused && frame.current ? steadyTaps(frame.current as unknown as HTMLElement) : undefined),
    [isFocused],
  );
  const titleID = useId();
  const height = useRef(0);
  const measure = ({ nativeEvent }: LayoutChangeEvent) => {
    if (wasFocused.current) height.current = nativeEvent.layout.height;
  };
  return (
    <NavigationContext.Provider value={props.navigation}>
      <View
        ref={frame}
        {...(!props.isTransparent && { role: 'group', 'aria-labelledby': titleID, tabIndex: -1 })}
        onLayout={measure}
        style={[
          styles.fill,
          !props.isTransparent && { backgroundColor: rootBackgroundColor },
          !isFocused && { minHeight: height.current },
        ]}
      >
        <Boundary
          name={props.navigation.state.routeName}
          subject={props.navigation.state.params?.noteID}
          fallback={(retry) => <FailedScreen {...props} onRetry={retry} />}
        >
          <Suspense fallback={null}>
            <ScreenTitleContext.Provider value={titleID}>
              <FarBelowContext value={isFarBelow}>{isDue && <Framed {...props} />}</FarBelowContext>
            </ScreenTitleContext.Provider>
          </Suspense>
        </Boundary>
      </View>
    </NavigationContext.Provider>
  );
}

/** Lists, Home and notes call `tellFirstScreen` themselves. For all other screens, this is long enough. */
const READABLE_AFTER_MS = 2000;
function Framed({ getScreen, navigation }: Props) {
  const Content: Screen = useLoaded(getScreen);
  useEffect(() => {
    if (isFirstScreenShown.get()) return;
    const timer = setTimeout(tellFirstScreen, READABLE_AFTER_MS);
    return () => clearTimeout(timer);
  }, []);
  return (
    <BarFrame>
      <Content navigation={navigation} />
    </BarFrame>
  );
}

/** In place of a screen that couldn't be fetched or drawn. */
function FailedScreen({ getScreen, navigation, onRetry }: Props & { onRetry(): void }) {
  const { rootBackgroundColor } = useTheme();
  // The code of the screen may not have been fetched, so the next try fetches it again.
  useEffect(() => forgetLoaded(getScreen), [getScreen]);
  const hasWayBack = useNavigationState((tree) => stepsBack(tree) > 0);
  const [hasNewerBuild, setHasNewerBuild] = useState(false);
  useEffect(() => {
    // If nobody knows whether there is a network, try again.
    host()
      .hasNewerBuild()
      .then(setHasNewerBuild, () => {});
  }, []);
  const [title, message, buttonText, onPress] = hasNewerBuild
    ? [text('newerBuildTitle'), text('newerBuildMessage'), text('newerBuildRestart'), host().restart]
    : [text('cannotBeShown'), text('notesAreSafe'), translate(I18NTable.LoadingScreen, 'tryAgain'), onRetry];
  return (
    <View role="alert" style={[styles.fill, { backgroundColor: rootBackgroundColor }]}>
      <Header options={hasWayBack ? {} : { headerLeft: null }} navigation={navigation} />
      <View style={[styles.fill, { justifyContent: 'center' }]}>
        <EmptyStateContent
          mainText={title}
          secondaryText={message}
          buttonView={
            <View style={{ marginTop: space.lg }}>
              <BasicButton onPress={onPress}>{buttonText}</BasicButton>
            </View>
          }
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
