/*
 * Draws the switch for a public link and, below it, either the link with its copy button or a
 * waiting area. It holds no link state of its own: the props say what to show, and presses go back
 * through toggle and onCopy. The one thing it keeps is the measured height of its content, which
 * the outer view takes on so that opening and closing can be animated.
 */
import { useState } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, View, type ViewStyle } from 'react-native';
import { useIsLate } from '../../data';
import { textsOf } from '../../i18n';
import {
  BreakableAddress,
  EyeIcon,
  fonts,
  HalcyonSwitch,
  HalcyonText,
  host,
  type IconComponent,
  LinkIcon,
  looks,
  space,
  useIconScale,
  useTheme,
} from '../../kit';

const text = textsOf('ShareScreen');

interface Props {
  publicUri: string;
  isOn: boolean;
  isLoading: boolean;
  isDisabled: boolean;
  toggle(isOn: boolean): void;
  onCopy(): void;
}
/** The switch for the note's public link, and the link. */
export function LinkSection({ publicUri, isOn, isLoading, isDisabled, toggle, onCopy }: Props) {
  const { list, primaryColor } = useTheme();
  // Undefined until the first layout, so the section starts at its natural height. From then on
  // the outer view has a fixed height that follows the inner one, and it clips what doesn't fit
  // yet. The 1 added on layout is the outer view's bottom border: content 56 high gives 57.
  const [height, setHeight] = useState<number>();
  /** As far in as the lines above, for all the room that the button has around its name. */
  const belowText = ICON * useIconScale() + space.md - space.sm;
  // Below the switch there are three cases: on with an address and not loading shows the link, on
  // without either shows the waiting area, and off shows nothing. The switch is locked while
  // loading.
  return (
    <View
      style={[styles.section, { borderBottomColor: list.dividerColor }, height !== undefined && { height }]}
    >
      <View onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height + 1)}>
        <View style={styles.switch}>
          <HalcyonText style={[styles.title, { color: list.titleColor }]}>
            {text('shareableLinkOptionText')}
          </HalcyonText>
          <HalcyonSwitch
            value={isOn}
            disabled={isDisabled || isLoading}
            onValueChange={toggle}
            accessibilityLabel={text('shareableLinkOptionText')}
          />
        </View>
        {isOn && publicUri && !isLoading ? (
          <View style={styles.link}>
            <Line icon={EyeIcon} text={text('linkDescription')} />
            <Line icon={LinkIcon} text={host().resolveAddress(publicUri)} />
            <Pressable role="button" onPress={onCopy} style={[styles.copy, { marginStart: belowText }]}>
              <HalcyonText look="body" style={[fonts.main.semiBold, { color: primaryColor }]}>
                {text('copyLinkButton')}
              </HalcyonText>
            </Pressable>
          </View>
        ) : isOn ? (
          <Waiting />
        ) : null}
      </View>
    </View>
  );
}

/**
 * The icon's box is as high as one scaled line of body text, so the icon stays centred on the
 * first line when a long address wraps.
 */
function Line({ icon: Icon, text: line }: { icon: IconComponent; text: string }) {
  const { list } = useTheme();
  return (
    <View style={styles.line}>
      <View style={[styles.icon, { height: looks.body.lineHeight * useIconScale() }]}>
        <Icon size={ICON} color={list.subtitleColor} />
      </View>
      <HalcyonText look="body" style={[styles.text, { color: list.subtitleColor }]}>
        <BreakableAddress>{line}</BreakableAddress>
      </HalcyonText>
    </View>
  );
}

/**
 * The room is taken from the start and the spinner joins it later, so its arrival doesn't change
 * the section's height.
 */
function Waiting() {
  const { primaryColor } = useTheme();
  return (
    <View style={styles.waiting}>
      {useIsLate() && <ActivityIndicator size="large" color={primaryColor} />}
    </View>
  );
}

/**
 * Size before scaling. At scale 1 the text of a line starts 16 + space.md in; the copy button is
 * moved in by space.sm less, because its own padding adds that again.
 */
const ICON = 16;
const styles = StyleSheet.create({
  section: {
    borderBottomWidth: 1,
    overflow: 'hidden',
    // What follows moves down while it opens.
    ...({ transitionProperty: 'height', transitionDuration: '200ms' } as ViewStyle),
  },
  switch: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    paddingHorizontal: space.lg,
    gap: space.md,
  },
  title: { ...looks.name, flex: 1 },
  link: { paddingHorizontal: space.lg, paddingBottom: space.lg, gap: space.sm },
  line: { flexDirection: 'row', gap: space.md },
  /** Beside the first line. */
  icon: { justifyContent: 'center' },
  text: { flex: 1, overflowWrap: 'anywhere' } as object,
  copy: {
    minHeight: 44,
    justifyContent: 'center',
    alignSelf: 'flex-start',
    paddingHorizontal: space.sm,
  },
  waiting: { minHeight: 88, alignItems: 'center', justifyContent: 'center' },
});
