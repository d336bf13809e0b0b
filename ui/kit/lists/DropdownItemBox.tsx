/*
 * A panel that opens and closes on a press to show a description under its title. One animated
 * value running from 0 to 1 drives the height, the background and the arrow's turn together, while
 * the isOpen state serves accessibility and picks the next direction. The description stays
 * mounted when closed and is merely clipped, so its height is measured before the first opening.
 */
import { type ReactNode, useRef, useState } from 'react';
import { Animated, Easing, Pressable, StyleSheet, View } from 'react-native';
import { onFirstTap } from '../../base/taps';
import { GrowingIcons } from '../environment';
import { ArrowDownIcon } from '../icons';
import { HalcyonText } from '../text';
import { fonts, space } from '../theme';
import { useTheme } from '../theme/ThemeProvider';

interface DropdownItemBoxProps {
  /**
   * A string gets the theme's text style; any other node is drawn as it is.
   */
  title: ReactNode;
  description: ReactNode;
  /** Whether it starts open; later changes are not followed. */
  open?: boolean;
  /**
   * Blocks presses and removes the arrow, but a box that starts open stays open.
   */
  disabled?: boolean;
  openBackgroundColor?: string;
  closedBackgroundColor?: string;
  dividerColor?: string;
}

export function DropdownItemBox({
  title,
  description,
  open = false,
  disabled = false,
  openBackgroundColor,
  closedBackgroundColor,
  dividerColor,
}: DropdownItemBoxProps) {
  const colors = useTheme().dropdownPanel;
  const [isOpen, setIsOpen] = useState(open);
  const [heights, setHeights] = useState({ title: 48, description: 200 });
  // The ref keeps one value across renders; it has to start at the same end as isOpen.
  const progress = useRef(new Animated.Value(open ? 1 : 0)).current;

  // State and animation both read isOpen from the same render, so they head the same way. A press
  // in mid-run starts from the current position. The native driver can't animate height, hence
  // false.
  const toggle = () => {
    setIsOpen(!isOpen);
    Animated.timing(progress, {
      toValue: isOpen ? 0 : 1,
      duration: 200,
      easing: Easing.linear,
      useNativeDriver: false,
    }).start();
  };
  // Maps progress onto a pair of numbers, colours or angles; the cast only satisfies the types. A
  // title 40 high is stored as 47, so with a description of 120 the height runs from 47 to 187 and
  // is 117 halfway.
  const between = <T extends string | number>(closed: T, opened: T) =>
    progress.interpolate({ inputRange: [0, 1], outputRange: [closed, opened] as string[] });

  return (
    <GrowingIcons>
      <Pressable role="button" aria-expanded={isOpen} disabled={disabled} onPress={onFirstTap(toggle)}>
        <Animated.View
          style={[
            styles.panel,
            {
              borderTopColor: dividerColor ?? colors.dividerColor,
              backgroundColor: between(
                closedBackgroundColor ?? colors.closedBackgroundColor,
                openBackgroundColor ?? colors.openBackgroundColor,
              ),
              height: between(heights.title, heights.title + 20 + heights.description),
            },
          ]}
        >
          <View style={styles.content}>
            <View
              onLayout={({ nativeEvent: { layout } }) =>
                setHeights((old) => ({ ...old, title: layout.height + 7 }))
              }
            >
              {typeof title === 'string' ? (
                <HalcyonText
                  look="title"
                  style={[fonts.main.semiBold, { marginBottom: 10, color: colors.textColor }]}
                >
                  {title}
                </HalcyonText>
              ) : (
                title
              )}
            </View>
            <View
              aria-hidden={!isOpen}
              onLayout={({ nativeEvent: { layout } }) =>
                setHeights((old) => ({ ...old, description: layout.height }))
              }
            >
              {typeof description === 'string' ? (
                <HalcyonText look="body" style={{ color: colors.textColor }}>
                  {description}
                </HalcyonText>
              ) : (
                description
              )}
            </View>
          </View>
          {!disabled && (
            <Animated.View
              style={[
                styles.arrow,
                { height: heights.title, transform: [{ rotate: between('0deg', '180deg') }] },
              ]}
            >
              <ArrowDownIcon color={colors.arrowColor} />
            </Animated.View>
          )}
        </Animated.View>
      </Pressable>
    </GrowingIcons>
  );
}

/**
 * The border and top padding take 11, so a title of 40 and a description of 120 end at 171,
 * leaving 16 free in the opened 187. Without overflow hidden the description would show below a
 * closed panel.
 */
const styles = StyleSheet.create({
  panel: { flexDirection: 'row', alignItems: 'flex-start', borderTopWidth: 1, overflow: 'hidden' },
  content: { flex: 1, paddingTop: 10, paddingStart: space.lg },
  arrow: { justifyContent: 'center', marginStart: 10, marginEnd: 21 },
});
