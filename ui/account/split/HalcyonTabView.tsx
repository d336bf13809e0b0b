/*
 * Draws a row of tabs and, in `HalcyonTabView`, the content that belongs to the selected one.
 * `Tabs` holds no state: it reports a press by index and waits for the new index to come back as a
 * prop. `HalcyonTabView` keeps that index and passes headings and colours through.
 */
import { type ReactNode, useState } from 'react';
import { Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { barFontScale, fonts, HalcyonText, space, useTheme } from '../../kit';

interface Colours {
  selectedTabColor?: string;
  inactiveTitleColor?: string;
  inactiveBorderColor?: string;
}

interface TabsProps extends Colours {
  tabHeadings: readonly string[];
  selectedTabIndex: number;
  updateSelectedTab(index: number): void;
}
export function Tabs({ tabHeadings, selectedTabIndex, updateSelectedTab, ...colours }: TabsProps) {
  const { tab } = useTheme();
  // Colours that the caller leaves out come from the theme in force where the tabs are drawn.
  const {
    selectedTabColor = tab.activeTabColorDefault,
    inactiveTitleColor = tab.inactiveTitleColor,
    inactiveBorderColor = tab.inactiveBorderColor,
  } = colours;
  return (
    <View role="tablist" style={[styles.tabs, { borderBottomColor: inactiveBorderColor }]}>
      {tabHeadings.map((heading, i) => {
        // Headings also serve as React keys, so two tabs of one row can't share a heading.
        const isSelected = i === selectedTabIndex;
        return (
          <Pressable
            key={heading}
            role="tab"
            aria-selected={isSelected}
            onPress={() => updateSelectedTab(i)}
            style={[styles.tab, isSelected && { borderBottomColor: selectedTabColor }]}
          >
            <HalcyonText
              look="body"
              maxFontSizeMultiplier={barFontScale}
              style={[
                isSelected && fonts.main.semiBold,
                { color: isSelected ? selectedTabColor : inactiveTitleColor },
              ]}
            >
              {heading}
            </HalcyonText>
          </Pressable>
        );
      })}
    </View>
  );
}

/**
 * Headings and contents are matched by position, so both lists need the same order and length.
 */
interface TabViewProps extends Colours {
  tabHeadings: readonly string[];
  tabContent: readonly ReactNode[];
  defaultTabIndex?: number;
  contentPanelStyle?: StyleProp<ViewStyle>;
}
/** Only the selected tab's content exists: one that is shown again starts afresh. */
export function HalcyonTabView({
  tabContent,
  defaultTabIndex = 0,
  contentPanelStyle,
  ...tabs
}: TabViewProps) {
  // The default counts for the first render alone; changing the prop later doesn't move the
  // selection.
  const [selected, select] = useState(defaultTabIndex);
  return (
    <>
      <Tabs {...tabs} selectedTabIndex={selected} updateSelectedTab={select} />
      <View key={selected} role="tabpanel" style={contentPanelStyle}>
        {tabContent[selected]}
      </View>
    </>
  );
}

/**
 * Each tab is shifted down by 1, so its own bottom line lies over the line of the row. The
 * selected tab colours that line, and the transparent one of the others lets the row's line show
 * through.
 */
const styles = StyleSheet.create({
  tabs: { flexDirection: 'row', marginHorizontal: space.lg, borderBottomWidth: 1 },
  tab: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: 44,
    top: 1,
    borderBottomWidth: 1,
    borderBottomColor: 'transparent',
  },
});
