/*
 * Draws a bar of tabs and remembers which one is selected. The provider holds the selected id and
 * passes it, with a function to change it, to a render function, so the state can also be used
 * with another look. The bar gives the provider its ids and draws one tab for each entry. A tap
 * first changes the state here and then tells the owner, who therefore needn't pass the selection
 * back. The owner's index is a starting point, which applies again when it leads to another id or
 * when the ids change.
 */
import { type ReactNode, useLayoutEffect, useState } from 'react';
import { Pressable, type StyleProp, StyleSheet, type TextStyle, View } from 'react-native';
import { sideKeys } from '../arrowKeys';
import { BadgeCount } from '../buttons';
import { barFontScale } from '../environment';
import { HalcyonText } from '../text';
import { fonts, looks, space } from '../theme';
import { useTheme } from '../theme/ThemeProvider';

export const TABS_HEIGHT = 50;

interface TabLook {
  activeTabColor?: string;
  activeTabTextColor?: string;
  activeTabTextStyles?: StyleProp<TextStyle>;
}
/**
 * The `id` must be unique in the bar: it is the key of the tab and decides whether the tab is the
 * selected one.
 */
interface TabEntry {
  id: string;
  tabLabel: string;
  badgeCount?: number;
}

interface SwitcherProps {
  routes: readonly string[];
  /** The index of the tab in `routes`. */
  defaultSelectedTabId: number;
  onNavigate: (id: string) => void;
  /**
   * `selectedTabId` is undefined if the index is outside `routes`. Then no tab is marked.
   */
  children: (state: { selectedTabId: string | undefined; onSelectTab: (id: string) => void }) => ReactNode;
}
export function TabsSwitcherProvider({ routes, defaultSelectedTabId, onNavigate, children }: SwitcherProps) {
  const given = routes[defaultSelectedTabId];
  const [selectedTabId, setSelected] = useState(given);
  // The caller may build a new array for each render, as the bar below does. With the array itself
  // as a dependency, the effect would undo the user's selection after each render. The joined text
  // differs only if the ids do. The layout effect runs before the screen is painted, so the old
  // selection doesn't flash.
  const routeKey = routes.join('\n');
  // biome-ignore lint/correctness/useExhaustiveDependencies: other routes start from the given one again
  useLayoutEffect(() => setSelected(given), [given, routeKey]);
  return children({
    selectedTabId,
    // A tap on the tab that is already selected is reported, too.
    onSelectTab: (id) => {
      setSelected(id);
      onNavigate(id);
    },
  });
}

interface TabProps extends TabEntry, TabLook {
  isActive: boolean;
  onSelectTab: (id: string) => void;
}
export function Tab(props: TabProps) {
  const { id, tabLabel, badgeCount, isActive, onSelectTab } = props;
  const { tab } = useTheme();
  const activeColor = props.activeTabColor ?? tab.activeTabColorDefault;
  // The label's own colour comes first, then the tab's active colour, then the theme's. With only
  // `activeTabColor` set, the label and the line both get it.
  const color = isActive ? (props.activeTabTextColor ?? activeColor) : tab.inactiveTitleColor;
  // The line is positioned absolutely, so the label doesn't move when the height changes between 1
  // and 2.
  const line = isActive
    ? { height: 2, backgroundColor: activeColor }
    : { height: 1, backgroundColor: tab.inactiveBorderColor };
  return (
    <Pressable role="tab" aria-selected={isActive} onPress={() => onSelectTab(id)} style={styles.tab}>
      <View style={styles.side} />
      <HalcyonText
        numberOfLines={1}
        maxFontSizeMultiplier={barFontScale}
        style={[fonts.main.semiBold, { ...looks.body, maxWidth: '100%', color }, props.activeTabTextStyles]}
      >
        {tabLabel}
      </HalcyonText>
      <View style={[styles.side, badgeCount ? styles.badge : null]}>
        {badgeCount ? (
          <BadgeCount count={badgeCount} maxFontSizeMultiplier={barFontScale} style={{ marginStart: 9 }} />
        ) : null}
      </View>
      <View style={[styles.line, line]} />
    </Pressable>
  );
}

interface TabComponentProps extends TabLook {
  accessibilityLabel?: string;
  tabs: readonly TabEntry[];
  /** Despite its name, this is the index of the selected tab. */
  defaultSelectedTabId: number;
  onNavigate: (id: string) => void;
  marginHorizontal?: number;
}
/**
 * `look` collects the props that aren't named here, which are the colours and text styles for the
 * tabs.
 */
export function TabComponent({
  accessibilityLabel,
  tabs,
  defaultSelectedTabId,
  onNavigate,
  marginHorizontal = 0,
  ...look
}: TabComponentProps) {
  return (
    <TabsSwitcherProvider
      routes={tabs.map(({ id }) => id)}
      defaultSelectedTabId={defaultSelectedTabId}
      onNavigate={onNavigate}
    >
      {({ selectedTabId, onSelectTab }) => (
        <View
          {...sideKeys}
          role="tablist"
          aria-label={accessibilityLabel}
          style={[styles.bar, { marginHorizontal }]}
        >
          {tabs.map((tab) => (
            <Tab
              key={tab.id}
              {...tab}
              {...look}
              isActive={tab.id === selectedTabId}
              onSelectTab={onSelectTab}
            />
          ))}
        </View>
      )}
    </TabsSwitcherProvider>
  );
}

const styles = StyleSheet.create({
  /** If the names don't fit side by side with a large font, the bar scrolls. */
  bar: {
    height: TABS_HEIGHT,
    flexDirection: 'row',
    ...({ overflowX: 'auto', overflowY: 'hidden', scrollbarWidth: 'none' } as object),
  },
  /** All tabs have the same width, unless a name needs more. */
  tab: {
    flex: 1,
    minWidth: 'min-content' as never,
    height: TABS_HEIGHT,
    flexDirection: 'row',
    alignItems: 'center',
    paddingHorizontal: space.xs,
  },
  line: { position: 'absolute', start: 0, end: 0, bottom: 0 },
  /** Both sides have the same width, so that the label is centred. It moves if its badge needs more room. */
  side: { flexGrow: 1, flexShrink: 1, flexBasis: 0, flexDirection: 'row' },
  badge: { minWidth: 'min-content' as never },
});
