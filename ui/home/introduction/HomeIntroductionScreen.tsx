/*
 * Draws the welcome to Home: a picture in the colours of the theme, a title, a subtitle and one
 * button. Being mounted is what counts as shown: that alone records the display event and updates
 * the status of the promotion, whose count useShouldShowHomeIntro reads. Pressing the button goes
 * to Home and records the start of the flow, but has no further effect on the promotion.
 */
import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBar } from '../../app/shell/useBar';
import { PromotionID, updatePromotionStatus } from '../../data';
import { textsOf } from '../../i18n';
import {
  balanced,
  CtaButton,
  HalcyonText,
  space,
  useNavigation,
  useResponsiveStylesheet,
  useTheme,
} from '../../kit';
import { Picture } from '../../kit/profile/Picture';
import dark from './dark.svg';
import { HomeFLEEventLabel, recordHomeFLE } from './events';
import light from './light.svg';

const text = textsOf('Home');

/**
 * Sizes by class of window width and height. The subtitle already leaves space.lg below itself,
 * and margins in a flex column add up, so 80 - space.lg on the button makes the gap 80 in all.
 */
const responsive = {
  picture: { height: { compactX: '45%', compactY: '100%', regularXRegularY: '50%' } },
  subtitle: { maxWidth: { compactAny: '60%' } },
  button: {
    width: { compactXRegularY: '75%', compactXCompactY: '30%', regularXRegularY: '50%' },
    marginTop: { regularXCompactY: 0, regularY: 80 - space.lg },
  },
} as const;

/** Shown once to people who know the app from the time before it had Home. */
export function HomeIntroductionScreen() {
  useBar(null);
  const navigation = useNavigation<'HomeIntroductionStack'>();
  const { name, bgPrimaryColor, textColor } = useTheme();
  const sizes = useResponsiveStylesheet(responsive);
  // The empty dependency list ties both calls to mounting, so a redraw, for instance after a
  // change of theme, doesn't record a second display. The update isn't awaited, so drawing doesn't
  // depend on it.
  useEffect(() => {
    recordHomeFLE(HomeFLEEventLabel.DisplayLanding);
    void updatePromotionStatus(PromotionID.HomeIntroduction);
  }, []);
  const start = () => {
    navigation.navigate('Home', { didNavigateToHome: true });
    recordHomeFLE(HomeFLEEventLabel.StartFlowFromLanding);
  };
  return (
    <View style={[styles.column, { backgroundColor: bgPrimaryColor }]}>
      <Picture uri={name === 'Dark' ? dark : light} style={[styles.picture, sizes.picture]} />
      <HalcyonText role="heading" look="title" style={[balanced, styles.centred, { color: textColor }]}>
        {text('homeIntroductionTitle')}
      </HalcyonText>
      <HalcyonText
        look="body"
        style={[balanced, styles.centred, sizes.subtitle, { marginVertical: space.lg, color: textColor }]}
      >
        {text('homeIntroductionSubtitle')}
      </HalcyonText>
      <CtaButton text={text('buttonGetStarted')} onPress={start} style={sizes.button} />
    </View>
  );
}

const styles = StyleSheet.create({
  column: { flex: 1, alignItems: 'center', justifyContent: 'center', paddingVertical: space.lg },
  picture: { aspectRatio: 390 / 340, maxWidth: '100%', flexShrink: 1, marginBottom: space.xl },
  centred: { marginHorizontal: space.lg, textAlign: 'center' },
});
