import { useContext, useEffect, useState } from 'react';
import { onEscape } from '../base/back';
import { isFirstRunAhead } from '../base/firstRunAhead';
import { isFirstScreenShown } from '../base/firstScreen';
import { lateComponent } from '../base/lateComponent';
import { indexOf } from '../base/tree';
import { useLatch } from '../base/useLatch';
import {
  AuthStateEnum,
  createMeasurement,
  endMeasurement,
  MetricName,
  PromotionID,
  updatePromotionStatus,
  useLogLifecycleEffect,
  useUpdatePromotionOverrides,
} from '../data';
import {
  host,
  ModalContainer,
  OrbletContainer,
  OrbletContext,
  RootViewFirstResponderCaptureListener,
  ToastOverScreens,
  TooltipContainer,
  TooltipContext,
  useTheme,
} from '../kit';
import { useNavigationState, useNavigator } from './navigation/controller';
import { NavigatorLevel } from './navigation/library';
import { loadWarmScreens, rootStackNavigatorConfig, rootStackNavigatorRoutes } from './rootRoutes';
import { AppConfigContext } from './shell/AppConfig';
import { useInteractionsEnabled } from './shell/InteractionBlocker';
import { LoggedInContext } from './shell/LoggedInContext';
import { OverlayScreenContainer } from './shell/OverlayScreenContainer';

const SESSION_COUNTED_AFTER_MS = 1500;
const FIRST_RESPONDER = 'RootStackViewFirstResponderCapture';
/** Announces on the app-wide event channel that a touch has begun. */
const emitRootStackViewFirstResponderCaptureEvent = (): void => host().events.emit(FIRST_RESPONDER);

const FlowManager = lateComponent('FlowManager', () =>
  import('../onboarding/flows/FlowManager').then((file) => file.FlowManager),
);

const config = { routes: rootStackNavigatorRoutes, ...rootStackNavigatorConfig };

/** All screens of the signed-in app, and what is drawn over them. */
export function RootStack() {
  useLogLifecycleEffect('RootStack');
  const { initialAuthState } = useContext(LoggedInContext);
  const { appStartTime } = useContext(AppConfigContext);
  const { bgPrimaryColor } = useTheme();
  const isEnabled = useInteractionsEnabled();
  const { onOutsidePress } = useContext(TooltipContext);
  const hints = useContext(OrbletContext);
  useEffect(() => {
    if (initialAuthState === AuthStateEnum.Authorized && appStartTime)
      endMeasurement(createMeasurement(MetricName.AppLaunchTimeRoot, appStartTime));
  }, [initialAuthState, appStartTime]);
  const isFirstScreenDrawn = isFirstScreenShown.use();
  const isFirstRunNext = isFirstRunAhead.use();
  const areToursDue = useLatch(isFirstRunNext || isFirstScreenDrawn);
  useEffect(() => {
    if (isFirstScreenDrawn) loadWarmScreens();
  }, [isFirstScreenDrawn]);
  const navigator = useNavigator();
  // A first run covers all screens. It appears sooner if the first of them isn't drawn.
  const [start] = useState(navigator.state);
  const hasLed = useNavigationState((tree) => tree !== start);
  const areScreensDue = useLatch(!isFirstRunNext || hasLed);
  // Like the device's back step, Escape closes whatever covers the main screens, such as a card.
  useEffect(() => onEscape(() => indexOf(navigator.state) > 0 && host().back.step()), [navigator]);
  useUpdatePromotionOverrides();
  useEffect(() => {
    // Count the session after the start is over. This is a change, and each row checks after a change whether it was sent.
    const count = () => void updatePromotionStatus(PromotionID.SessionCount).catch(() => {});
    const timer = setTimeout(count, SESSION_COUNTED_AFTER_MS);
    return () => clearTimeout(timer);
  }, []);
  return (
    <>
      <RootViewFirstResponderCaptureListener
        onFirstResponderCapture={() => {
          onOutsidePress();
          hints.onOutsidePress();
          emitRootStackViewFirstResponderCaptureEvent();
        }}
        style={{
          flex: 1,
          backgroundColor: bgPrimaryColor,
          pointerEvents: isEnabled ? 'auto' : 'none',
          // Otherwise a long press or double tap would select the text of a button.
          userSelect: 'none',
        }}
      >
        {areScreensDue && <NavigatorLevel config={config} />}
      </RootViewFirstResponderCaptureListener>
      <TooltipContainer />
      <OverlayScreenContainer />
      <ModalContainer />
      <ToastOverScreens />
      <OrbletContainer />
      {areToursDue && <FlowManager />}
    </>
  );
}
