import { useContext, useEffect, useRef, useState } from 'react';
import { Animated, Easing, StyleSheet, View } from 'react-native';
import { PendingClipsContext } from '../../app/shell/later';
import { textsOf } from '../../i18n';
import {
  CloseIcon,
  fonts,
  HalcyonText,
  HeaderImageButton,
  looks,
  SyncIcon,
  space,
  useNativeDriver,
  useTheme,
} from '../../kit';

const text = textsOf('NoteList');
const TURN_MS = 2500;
const TURNS = 1000;
const FADE_MS = 200;

function TurningIcon({ color }: { color: string }) {
  const turns = useRef(new Animated.Value(0)).current;
  useEffect(() => {
    const turning = Animated.loop(
      Animated.timing(turns, { toValue: 1, duration: TURN_MS, easing: Easing.linear, useNativeDriver }),
      { iterations: TURNS },
    );
    turning.start();
    return () => turning.stop();
  }, [turns]);
  const rotate = turns.interpolate({ inputRange: [0, 1], outputRange: ['0deg', '360deg'] });
  return (
    <Animated.View style={{ transform: [{ rotate }] }}>
      <SyncIcon size={18} color={color} />
    </Animated.View>
  );
}

/** What was shared into the app and is still being imported. */
function ShareExtensionPendingClipsBanner() {
  const { pendingClips, isPendingClipsBannerDismissed, setPendingClipsBannerDismissed } =
    useContext(PendingClipsContext);
  const { bannerColor, bannerTextColor } = useTheme().notelist;
  const isShown = pendingClips.length > 0 && !isPendingClipsBannerDismissed;
  // It leaves with the words that it had.
  const [last, setLast] = useState<typeof pendingClips>([]);
  if (isShown && last !== pendingClips) setLast(pendingClips);
  const opacity = useRef(new Animated.Value(0)).current;
  useEffect(() => {
    const fade = Animated.timing(opacity, {
      toValue: isShown ? 1 : 0,
      duration: FADE_MS,
      easing: Easing.linear,
      useNativeDriver,
    });
    fade.start(({ finished }) => {
      if (finished && !isShown) setLast([]);
    });
    return () => fade.stop();
  }, [isShown, opacity]);
  if (last.length === 0) return null;
  const color = { color: bannerTextColor };
  return (
    <Animated.View
      role="status"
      aria-hidden={!isShown}
      style={[styles.banner, { backgroundColor: bannerColor, opacity }]}
    >
      <TurningIcon color={bannerTextColor} />
      <View style={styles.texts}>
        <HalcyonText numberOfLines={2} style={[fonts.main.semiBold, looks.detail, color]}>
          {text('shareExtensionPendingClipsBannerTitle', {
            NOTE_TITLE: last[0]!.label || text('untitledClipTitle'),
          })}
        </HalcyonText>
        <HalcyonText look="small" style={color}>
          {text('shareExtensionPendingClipsBannerDetails', { N: last.length })}
        </HalcyonText>
      </View>
      <HeaderImageButton
        image={CloseIcon}
        tintColor={bannerTextColor}
        accessibilityLabel={text('closeBannerAccessibilityLabel')}
        onPress={() => setPendingClipsBannerDismissed(true)}
      />
    </Animated.View>
  );
}

/** What every list of notes tells above its rows. */
export const NoteListBanners = () => <ShareExtensionPendingClipsBanner />;

const styles = StyleSheet.create({
  banner: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: 40,
    marginBottom: space.sm,
    paddingStart: space.lg,
    gap: space.md,
  },
  texts: { flex: 1, paddingVertical: space.xs },
});
