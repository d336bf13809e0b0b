/*
 * Builds a menu from the route's parameters, as sections of rows in a scrolling BottomSheet. A
 * press either folds an option's own area open or shut, or runs the option and may close the
 * sheet. Once the sheet has slid out, the route is popped and the opener's onDismiss is told. The
 * scroll view's handlers record which part is in sight, so that an area opening below the edge can
 * be scrolled up.
 */
import { Fragment, useEffect, useRef, useState } from 'react';
import { type LayoutChangeEvent, ScrollView, StyleSheet, View } from 'react-native';
import type { Navigation } from '../../base/navigation';
import { useLatest } from '../../base/timing';
import { animateNextLayout } from '../animation';
import { Band } from '../lists/Band';
import { testIDs } from '../testing';
import { HalcyonText } from '../text';
import { fonts, looks, space } from '../theme';
import { useTheme } from '../theme/ThemeProvider';
import { BottomSheet, type BottomSheetHandle } from './BottomSheet';
import { ActionSheetRow } from './rows';
import type { ActionSheetOption, ActionSheetSection } from './types';

/** The sheet brings its own motion and shade, so its route only has to let the screen below show through. */
const navigationTransitionConfig = {
  presentation: 'transparentModal',
  animation: 'none',
  headerShown: false,
} as const;

/** The app-wide menu: the screen of the route "ActionSheet". */
export function ActionSheet({ navigation }: { navigation: Navigation }) {
  const { actionMenu } = useTheme();
  const sheet = useRef<BottomSheetHandle>(null);
  const [expandedKey, setExpandedKey] = useState<string>();
  const sections = navigation.getParam<readonly ActionSheetSection[]>('sections', []);
  const rowHeight = navigation.getParam<number>('rowHeight');
  /** Called once, also when a row has opened another screen and thereby closed the sheet. */
  const dismissed = useLatest(navigation.getParam<() => void>('onDismiss'));
  // Swaps itself for an empty function before telling, so the later of its two callers, onClosed
  // and the unmount, does nothing, even if the callback itself leads back here.
  const dismiss = useRef(() => {
    const tell = dismissed.current;
    dismiss.current = () => {};
    tell?.();
  });
  // Looks up the current function only at unmount; capturing it earlier would tell the opener
  // twice.
  useEffect(() => () => dismiss.current(), []);

  const press = (id: string, option: ActionSheetOption) => {
    // A row touched while the sheet slides out must not run its option again.
    if (sheet.current?.isClosing()) return;
    // Such an option only toggles its area; its onPress isn't called.
    if (option.renderExpandedArea) {
      // Has to come before the state changes, since it animates the layout that follows.
      animateNextLayout(200);
      // There is one key for the whole menu, so opening an area closes the other.
      setExpandedKey(expandedKey === id ? undefined : id);
      return;
    }
    // Only a literal true closes the sheet; a handler that returns nothing or a promise leaves it
    // open.
    const isDone = option.onPress?.() === true;
    // The callback runs after onClosed, thus after the route is popped and onDismiss told.
    if (isDone || option.onDismissAfterPress) sheet.current?.close(option.onDismissAfterPress);
  };

  const scroller = useRef<ScrollView>(null);
  // A plain object that is changed in place, so scrolling doesn't redraw the menu.
  const inSight = useRef({ top: 0, height: 0 }).current;
  /** An area that opens below the edge of a long sheet comes into sight. */
  const reveal = ({ nativeEvent: { layout } }: LayoutChangeEvent) =>
    requestAnimationFrame(() => {
      // With 100 to 500 in sight, an area from 500 to 700 is 200 below, so it scrolls to 300. One
      // of height 600 would need 700, but stops at 500 to keep its top in sight.
      const below = layout.y + layout.height - (inSight.top + inSight.height);
      if (below > 0) scroller.current?.scrollTo({ y: Math.min(layout.y, inSight.top + below) });
    });

  return (
    <BottomSheet
      ref={sheet}
      isMenu
      testID={testIDs.actionSheetId}
      onClosed={() => {
        navigation.pop();
        dismiss.current();
      }}
    >
      <ScrollView
        ref={scroller}
        style={{ flexShrink: 1 }}
        bounces={false}
        scrollEventThrottle={16}
        onScroll={({ nativeEvent }) => {
          inSight.top = nativeEvent.contentOffset.y;
        }}
        onLayout={({ nativeEvent }) => {
          inSight.height = nativeEvent.layout.height;
        }}
      >
        {sections.map((section) => (
          <Fragment key={section.key}>
            {section.title ? (
              <HalcyonText
                role="heading"
                style={[fonts.main.semiBold, styles.title, { color: actionMenu.subtitleTextColor }]}
              >
                {section.title}
              </HalcyonText>
            ) : null}
            {section.data.map((option) => {
              // Two sections may use the same option key, so the section's key is part of it.
              const id = `${section.key} ${option.key}`;
              // This view lies directly in the scrolled content, so its layout.y can be compared
              // with the scroll offset in reveal.
              return (
                <View
                  key={id}
                  style={expandedKey === id && { zIndex: 1 }}
                  onLayout={(event) => expandedKey === id && reveal(event)}
                >
                  <ActionSheetRow
                    option={option}
                    isExpanded={expandedKey === id}
                    isSelected={option.isSelected}
                    isDisabled={option.isDisabled}
                    height={rowHeight}
                    testID={option.testID}
                    onPress={() => press(id, option)}
                  />
                  {option.isDivider && <Band />}
                </View>
              );
            })}
          </Fragment>
        ))}
      </ScrollView>
    </BottomSheet>
  );
}
ActionSheet.navigationTransitionConfig = navigationTransitionConfig;

const styles = StyleSheet.create({
  title: { ...looks.detail, marginHorizontal: space.lg, marginTop: space.xs, marginBottom: 6 },
});
