/*
 * Provides three screens about the Cadenzo properties: one wraps the override editor, one prints
 * the current properties and their state, and one demonstrates waiting for a fetch with a time
 * limit. They read state and properties from CadenzoContext, so a change there renders them again.
 * The status screen leads to the loading example, which starts a forced downsync on mount and
 * shows a spinner until the state becomes fetched or the limit is reached.
 */
import { useContext, useEffect, useState } from 'react';
import { ScrollView, View } from 'react-native';
import { isEqual } from '../../../core/immutable';
import { createLogger } from '../../../core/logger';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import { CadenzoContext, CadenzoPropState, defaultProps, forceDownSyncMutation } from '../../data';
import {
  ActivityIndicatorOverlayBox,
  Colors,
  CtaButton,
  HalcyonText,
  looks,
  space,
  useAnyNavigation,
  useTheme,
} from '../../kit';
import { Content } from './CadenzoOverrideModal';

const logger = createLogger('debug');
const LONGEST_WAIT_MS = 2000;
const TICK_MS = 20;

export const CadenzoOverridesSettingsScreen: Screen = () => {
  useBar({ title: 'Cadenzo overrides' });
  const { bgPrimaryColor } = useTheme();
  return (
    <View style={{ flex: 1, backgroundColor: bgPrimaryColor }}>
      <Content />
    </View>
  );
};

/**
 * Partial on purpose: a state without an entry gives undefined, and its text then keeps the body
 * look's own colour.
 */
const colors: Partial<Record<string, string>> = {
  [CadenzoPropState.Default]: Colors.RaisinDark,
  [CadenzoPropState.ValidFetched]: Colors.QuilldexGreenDark,
};
const colorForPropState = (state: string): string | undefined => colors[state];

function State() {
  const { cadenzoPropState } = useContext(CadenzoContext);
  const color = colorForPropState(cadenzoPropState);
  // Spreading undefined adds nothing, whereas a plain color: undefined would overwrite a colour
  // set by looks.body.
  return <HalcyonText style={{ ...looks.body, ...(color && { color }) }}>{cadenzoPropState}</HalcyonText>;
}
const Line = ({ text }: { text: string }) => <HalcyonText style={looks.body}>{text}</HalcyonText>;

/** What the app renders against, and where that has come from. */
export const CadenzoDebugScreen: Screen = () => {
  useBar({ title: 'Cadenzo Status' });
  const { bgPrimaryColor } = useTheme();
  const { navigate } = useAnyNavigation();
  const { cadenzoProps } = useContext(CadenzoContext);
  return (
    <ScrollView
      style={{ backgroundColor: bgPrimaryColor }}
      contentContainerStyle={{ padding: space.lg, gap: space.md }}
    >
      <View style={{ flexDirection: 'row', gap: space.xs }}>
        <Line text="Cadenzo Prop Status:" />
        <State />
      </View>
      <Line text={`Equals bundled default props?: ${isEqual(defaultProps, cadenzoProps)}`} />
      <CtaButton text="Test Fetch w/ 2s Timeout" onPress={() => navigate('CadenzoLoadingExample')} />
      <Line text="Current Cadenzo Props:" />
      <HalcyonText selectable style={{ ...looks.detail, fontFamily: 'monospace' }}>
        {JSON.stringify(cadenzoProps, null, 2)}
      </HalcyonText>
    </ScrollView>
  );
};

/** True once the properties have been fetched, or it has taken too long. */
function useCadenzoTimeout(): boolean {
  const { cadenzoPropState } = useContext(CadenzoContext);
  const isFetched = cadenzoPropState === CadenzoPropState.ValidFetched;
  // Starting from isFetched means that properties fetched earlier skip the spinner: the example
  // then reports 0 milliseconds at once.
  const [isOver, setIsOver] = useState(isFetched);
  // Runs once per mount, even when the properties are already fetched. A failure is only logged;
  // the wait then ends through the timer below.
  useEffect(() => {
    forceDownSyncMutation.execute().catch((error) => logger.error('Forced downsync failed.', error));
  }, []);
  // Ends the wait as soon as the fetched state arrives. Should the state leave ValidFetched again,
  // this also reopens the wait and the timer below starts afresh.
  useEffect(() => setIsOver(isFetched), [isFetched]);
  // The cleanup clears the timer when the fetch wins or the screen goes away. After a timeout the
  // result stays true, and a fetch that arrives later changes only the status shown, not this
  // value.
  useEffect(() => {
    if (isOver) return;
    const timer = setTimeout(() => setIsOver(true), LONGEST_WAIT_MS);
    return () => clearTimeout(timer);
  }, [isOver]);
  return isOver;
}

export const CadenzoLoadingExample: Screen = () => {
  useBar({ title: 'Cadenzo Loading Timeout Example' });
  const { bgPrimaryColor } = useTheme();
  const isOver = useCadenzoTimeout();
  // Counts ticks and not clock time: 15 ticks make 300, and ticks that come late make the figure
  // lag behind the real wait.
  const [waited, setWaited] = useState(0);
  useEffect(() => {
    if (isOver) return;
    // The updater form is needed because the interval outlives many renders; reading waited
    // directly would keep adding 20 to the value from when the effect ran.
    const timer = setInterval(() => setWaited((before) => before + TICK_MS), TICK_MS);
    return () => clearInterval(timer);
  }, [isOver]);
  if (!isOver)
    return <ActivityIndicatorOverlayBox visible text={`${waited} milliseconds spent loading...`} />;
  return (
    <View style={{ flex: 1, padding: space.lg, backgroundColor: bgPrimaryColor }}>
      <Line text={`Waited total ${waited} milliseconds.`} />
      <Line text="Using props w/ status: " />
      <State />
    </View>
  );
};
