/*
 * Shows banners above a list of notes while something is being imported. Two sources feed the same
 * `ImportBanner`: the pending clips from a context and the name of an opened file from a store.
 * Each turns its state into a title or null, and the banner fades in or out as that changes.
 * Hiding a banner changes the source, and the null title that follows starts the fade.
 */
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
import { importedFile } from '../../services/links/importedFile';

const text = textsOf('NoteList');
const TURN_MS = 2500;
/**
 * At 2.5 seconds a turn this is 2500 seconds, about 42 minutes, after which the icon stands still.
 */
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
    // Without this the loop would go on after the icon is gone.
    return () => turning.stop();
  }, [turns]);
  // 0 and 360 degrees look alike, so with linear easing the start of a new turn can't be seen.
  const rotate = turns.interpolate({ inputRange: [0, 1], outputRange: ['0deg', '360deg'] });
  return (
    <Animated.View style={{ transform: [{ rotate }] }}>
      <SyncIcon size={18} color={color} />
    </Animated.View>
  );
}

interface BannerProps {
  /** Null when there is nothing to tell. */
  title: string | null;
  details?: string;
  onHide(): void;
}
/** Tells that notes are on their way. */
function ImportBanner({ title, details, onHide }: BannerProps) {
  const { bannerColor, bannerTextColor } = useTheme().notelist;
  const isShown = title !== null;
  // While it fades out, it keeps its last words.
  const [last, setLast] = useState<Pick<BannerProps, 'title' | 'details'>>({ title });
  // Setting state while rendering makes React render again at once, before old words reach the
  // screen. The comparison ends that cycle, and `isShown` keeps the last words from being
  // overwritten during the fade.
  if (isShown && (last.title !== title || last.details !== details)) setLast({ title, details });
  const opacity = useRef(new Animated.Value(0)).current;
  useEffect(() => {
    const fade = Animated.timing(opacity, {
      toValue: isShown ? 1 : 0,
      duration: FADE_MS,
      easing: Easing.linear,
      useNativeDriver,
    });
    // `finished` is false when the cleanup stops the fade. A banner that returns halfway through
    // therefore keeps its words.
    fade.start(({ finished }) => {
      if (finished && !isShown) setLast({ title: null });
    });
    return () => fade.stop();
  }, [isShown, opacity]);
  // Asks `last` and not `title`: when the title turns null, the banner stays for the 200 ms of its
  // fade, and goes when `last` is cleared. This return must come after all the hooks.
  if (last.title === null) return null;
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
          {last.title}
        </HalcyonText>
        {last.details && (
          <HalcyonText look="small" style={color}>
            {last.details}
          </HalcyonText>
        )}
      </View>
      <HeaderImageButton
        image={CloseIcon}
        tintColor={bannerTextColor}
        accessibilityLabel={text('closeBannerAccessibilityLabel')}
        onPress={onHide}
      />
    </Animated.View>
  );
}
const titleFor = (name: string) => text('shareExtensionPendingClipsBannerTitle', { NOTE_TITLE: name });

/** What was shared into the app and is still being imported. */
function ShareExtensionPendingClipsBanner() {
  const { pendingClips, isPendingClipsBannerDismissed, setPendingClipsBannerDismissed } =
    useContext(PendingClipsContext);
  // Once dismissed, there is no first clip, so the title is null. The count in the details still
  // follows `pendingClips`, but a hidden banner doesn't take it over.
  const [first] = isPendingClipsBannerDismissed ? [] : pendingClips;
  return (
    <ImportBanner
      title={first ? titleFor(first.label || text('untitledClipTitle')) : null}
      details={text('shareExtensionPendingClipsBannerDetails', { N: pendingClips.length })}
      onHide={() => setPendingClipsBannerDismissed(true)}
    />
  );
}
function OpenedFileBanner() {
  const name = importedFile.use();
  // Hiding this one forgets the file's name, whereas the clips stay pending behind a flag.
  return <ImportBanner title={name && titleFor(name)} onHide={() => importedFile.set(null)} />;
}

/** What every list of notes tells above its rows. */
export const NoteListBanners = () => (
  <>
    <ShareExtensionPendingClipsBanner />
    <OpenedFileBanner />
  </>
);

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
