/*
 * Draws one introduction page from its props: a picture, a title, a list of uses and a button at
 * the foot. The page reports its height, and that, the window width and the font scale together
 * set the size of the picture. Pressing the button dismisses the page and then runs the callback
 * that came with the route, which carries on with what the user was about to do.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useBar } from '../../app/shell/useBar';
import { recordClientEvent } from '../../data';
import {
  balanced,
  CtaButton,
  DoneIcon,
  fonts,
  GrowingIcons,
  HalcyonText,
  space,
  useFontScale,
  useNavigation,
  useTheme,
  useTraitCollection,
} from '../../kit';
import { Drawing, type DrawingName } from '../drawings/Drawing';
import { OnboardingPage } from '../OnboardingPage';
import type { IntroductionRoute } from './introductions';

export interface Usage {
  /**
   * Serves as the React key and is taken off before the item is passed on.
   */
  key: string;
  title: string;
  description: string;
}
interface Props {
  imageSource: DrawingName;
  title: string;
  usages: readonly Usage[];
  callToAction: string;
  eventLabel: string;
}
/** Shows what a kind of note is good for before the first one is made. */
export function NoteTypeInterstitialModal({ imageSource, title, usages, callToAction, eventLabel }: Props) {
  useBar(null);
  const navigation = useNavigation<IntroductionRoute>();
  const { isHorizontalSizeCompact } = useTraitCollection();
  const window = useWindowDimensions();
  // The window height stands in until the page has reported its own through `onHeight`.
  const [height, setHeight] = useState(window.height);
  /** With large letters, the picture gets smaller. */
  const share = 1 / Math.max(1, useFontScale());
  const { textColor } = useTheme().personalizedOnboarding;
  const [isPressed, setIsPressed] = useState(false);
  useEffect(() => recordClientEvent({ category: 'help', action: 'view', label: eventLabel }), [eventLabel]);
  // The button is disabled from the first press on, so that a second one can't dismiss and call
  // back twice.
  const goOn = () => {
    setIsPressed(true);
    // Checked before the dismissal: a route pushed without the callback throws here with the page
    // still open.
    const onDismissCallback = navigation.getParam('onDismissCallback');
    if (typeof onDismissCallback !== 'function')
      throw new Error(
        `expected onDismissCallback function in navigation.push call for NoteTypeInterstitial with title: ${title}`,
      );
    // Requested before the callback runs, as the callback may itself open another screen.
    navigation.dismiss();
    // Still within the press, since browsers ask for the camera or the microphone only then.
    onDismissCallback();
  };
  // The picture's width is the least of three limits, times `share`. In a wide enough window, a
  // height of 800 gives 800 / 4 * 1.5 = 300, and a font scale of 2 halves that to 150. Scales
  // below 1 count as 1, so small letters don't enlarge it.
  return (
    <OnboardingPage
      onHeight={setHeight}
      foot={
        <CtaButton
          text={callToAction}
          disabled={isPressed}
          onPress={goOn}
          style={isHorizontalSizeCompact ? styles.compactButton : styles.wideButton}
        />
      }
    >
      <View style={{ alignItems: 'center', paddingVertical: space.xxxl * share }}>
        <Drawing
          name={imageSource}
          width={Math.min(300, window.width - 2 * space.lg, (height / 4) * 1.5) * share}
        />
      </View>
      <HalcyonText role="heading" look="title" style={[styles.title, { color: textColor }]}>
        {title}
      </HalcyonText>
      <View style={styles.usages}>
        {usages.map(({ key, ...item }) => (
          <NoteTypeInterstitialModalUsage key={key} item={item} />
        ))}
      </View>
    </OnboardingPage>
  );
}

/**
 * The text column may shrink, so long descriptions wrap beside the tick instead of running out of
 * the row.
 */
export function NoteTypeInterstitialModalUsage({ item }: { item: Omit<Usage, 'key'> }) {
  const { primaryColor, personalizedOnboarding } = useTheme();
  return (
    <View style={styles.usage}>
      <GrowingIcons>
        <DoneIcon color={primaryColor} />
      </GrowingIcons>
      <View style={{ flexShrink: 1 }}>
        <HalcyonText look="name" style={[fonts.main.semiBold, { color: personalizedOnboarding.textColor }]}>
          {item.title}
        </HalcyonText>
        <HalcyonText look="body" style={{ color: personalizedOnboarding.subHeaderColor }}>
          {item.description}
        </HalcyonText>
      </View>
    </View>
  );
}

/**
 * Applied on both sides, which makes the compact button 88 narrower than the space it is given.
 */
const BUTTON_INSET = 44;
const styles = StyleSheet.create({
  compactButton: { marginHorizontal: BUTTON_INSET },
  wideButton: { width: 300, alignSelf: 'center' },
  title: { ...balanced, paddingHorizontal: space.xl },
  usages: { alignSelf: 'center', gap: space.xl, paddingTop: space.xl, paddingHorizontal: space.xl },
  usage: { flexDirection: 'row', gap: space.lg },
});
