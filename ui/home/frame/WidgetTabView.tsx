/*
 * Puts a widget's contents behind a strip of tabs and remembers the choice. The stored tab decides
 * which one opens; a press goes first to the caller's onTabChange and then to a mutation that
 * saves it under the widget's id. Switching itself is left to TabViewAnimated, so it doesn't wait
 * for the saving.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { type WidgetSelectedTab, widgetSetSelectedTabMutation } from '../../data';
import { fonts, isAndroid, looks, space, TabViewAnimated, useTheme } from '../../kit';
import { homeLogger, type WidgetRecord } from '../widgets';

interface Props {
  widgetData: WidgetRecord;
  /** In the order of the tabs. */
  tabMap: { readonly [Tab in WidgetSelectedTab]?: { content: ReactNode; label: string; testID?: string } };
  /**
   * The previous tab is the one in the widget's record, or '' if none has been stored yet.
   */
  onTabChange?: (previous: WidgetSelectedTab | '', next: WidgetSelectedTab) => void;
}

/** The tabs of a widget. The selected tab is stored with the widget, and opens first on all devices. */
export function WidgetTabView({ widgetData: { id, selectedTab }, tabMap, onTabChange }: Props) {
  const { rootBackgroundColor, tabView } = useTheme();
  // Turns the stored tab into an index. With two tabs and the second one stored, indexOf gives 1;
  // a stored tab that tabMap lacks gives -1, which Math.max raises to 0, the first tab.
  const keys = Object.keys(tabMap) as WidgetSelectedTab[];
  const select = (key: string) => {
    const tabToSelect = key as WidgetSelectedTab;
    onTabChange?.(selectedTab ?? '', tabToSelect);
    // A failure is logged and goes no further: the user stays on the chosen tab, but the record
    // keeps the old one.
    widgetSetSelectedTabMutation
      .execute({ widget: id, tabToSelect })
      .catch((error) => homeLogger.warn('Keeping the selected tab failed:', `[${id}]`, error));
  };
  const duration = isAndroid() ? 0 : 100;
  return (
    <View style={styles.frame}>
      <TabViewAnimated
        tabMap={tabMap as Record<string, NonNullable<(typeof tabMap)[WidgetSelectedTab]>>}
        defaultIndex={Math.max(0, selectedTab ? keys.indexOf(selectedTab) : 0)}
        handleTabChange={select}
        changeAnimDuration={duration}
        indicatorAnimDuration={duration}
        tabActiveOpacity={0.3}
        tabHitSlop={{ left: space.xs, right: space.xs, top: 3, bottom: 3 }}
        indicatorInset={space.xs}
        gradientColors={['transparent', rootBackgroundColor]}
        containerStyle={[styles.strip, { backgroundColor: rootBackgroundColor }]}
        tabStyle={styles.tab}
        tabLabelStyle={[fonts.main.regular, styles.label, { color: tabView.labelColor }]}
        selectedTabLabelStyle={fonts.main.semiBold}
        indicatorStyle={{ height: 2 }}
        gradientStyle={styles.fading}
        contentViewStyle={{ backgroundColor: rootBackgroundColor }}
      />
    </View>
  );
}

/**
 * The strip, its tabs and the fading edge share the height 38; change them together.
 */
const styles = StyleSheet.create({
  frame: { minHeight: 286 },
  strip: { maxHeight: 38, marginHorizontal: 0, paddingHorizontal: space.sm, borderBottomWidth: 0 },
  // The ring that shows the keyboard's focus has room beside the words.
  tab: { minHeight: 38, paddingVertical: 0, paddingHorizontal: space.xs, marginHorizontal: space.xs },
  label: looks.body,
  fading: { width: '5%', height: 38 },
});
