/*
 * Draws a bar for the foot of the screen, with one item at its start, one at its end and the
 * caller's children between them, and the buttons that stand at those ends. Bar and button both
 * ask the navigation state whether a note is being edited, and if so render nothing. The bar takes
 * its width from the split view's context, so that in a split window its row ends with the list. A
 * menu button also takes a badge from the notifications and a progress ring from the sync state; a
 * search button shows neither.
 */
import { type ReactNode, useContext } from 'react';
import { Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useNavigationState } from '../app/navigation/controller';
import { isNoteInEditMode } from '../app/shell/appTree';
import { NotificationsContext } from '../app/shell/later';
import { SplitViewBarContext } from '../app/split/SplitViewBar';
import { I18NTable, translate } from '../i18n';
import {
  barFontScale,
  CircularProgressBar,
  corners,
  GrowingIcons,
  MenuIcon,
  SearchIcon,
  SyncProgressContext,
  SyncStateContext,
  shadows,
  space,
  TooltipAnchor,
  TooltipLocation,
  TooltipPosition,
  useSafeAreaInsets,
  useTheme,
} from '../kit';

/**
 * The toolbar's height without the bottom inset. OnboardingAnimations adds the same inset to find
 * the bar's upper edge: with an inset of 34, the border of 1, the row's 50 less its margin of 1,
 * and the padding make 84, which is 50 + 34.
 */
export const mainToolbarContentHeight = 50;
export const MainToolbarItemKind = { NavMenu: 0, Search: 1 } as const;
export type MainToolbarItemKind = (typeof MainToolbarItemKind)[keyof typeof MainToolbarItemKind];

interface ToolbarProps {
  LeftItemComponent: ReactNode;
  RightItemComponent: ReactNode;
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
}
/** The bar under the main screens; it leaves while a note is edited. */
export function MainToolbar({ LeftItemComponent, RightItemComponent, children, style }: ToolbarProps) {
  const { mainToolbar, navbar } = useTheme();
  const { isBottomBarSplit, isDetailFullWidth, masterViewWidth, detailViewWidth } =
    useContext(SplitViewBarContext);
  const { left, bottom } = useSafeAreaInsets();
  // This return must stay below the other hooks, since React needs the same hooks in the same
  // order on every render.
  if (useNavigationState(isNoteInEditMode)) return null;
  // The bar's start padding already takes up the left inset, so it is subtracted to let the row
  // end at masterViewWidth. With a list of 320 and an inset of 20, the row is 300 wide and ends at
  // 320.
  const width: ViewStyle = isBottomBarSplit
    ? { width: masterViewWidth - left, borderEndWidth: 1, borderEndColor: navbar.dividerColor }
    : isDetailFullWidth
      ? { width: detailViewWidth }
      : { width: '100%' };
  return (
    <View
      role="toolbar"
      aria-label={translate(I18NTable.MainNavigation, 'toolbarAccessibilityLabel')}
      style={[
        styles.bar,
        { backgroundColor: mainToolbar.backgroundColor, borderTopColor: mainToolbar.dividerColor },
        { paddingBottom: bottom, paddingStart: left },
        style,
      ]}
    >
      <View style={[styles.row, { borderTopColor: mainToolbar.dividerColor }, width]}>
        {LeftItemComponent}
        {children}
        {RightItemComponent}
      </View>
    </View>
  );
}

interface ItemProps {
  kind: MainToolbarItemKind;
  onPress: () => void;
  accessibilityLabel: string;
  disabled?: boolean;
  testID?: string;
}
export function MainToolbarItem({ kind, onPress, accessibilityLabel, disabled, testID }: ItemProps) {
  const { shouldShowLimitedSyncUI } = useContext(SyncStateContext);
  if (useNavigationState(isNoteInEditMode)) return null;
  const icon = kind === MainToolbarItemKind.Search ? <SearchIcon /> : <MenuWithBadge />;
  const isSyncing = kind === MainToolbarItemKind.NavMenu && shouldShowLimitedSyncUI;
  return (
    <Pressable
      role="button"
      accessibilityLabel={accessibilityLabel}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.item, pressed && { opacity: 0.5 }]}
      testID={testID}
    >
      <GrowingIcons most={barFontScale}>{isSyncing ? <SyncRing>{icon}</SyncRing> : icon}</GrowingIcons>
    </Pressable>
  );
}

function MenuWithBadge() {
  // One dot stands for both counts and shows no number: 0 and 0 give none, while 2 and 0 or 0 and
  // 3 give the same dot.
  const { dueRemindersCount, unReadThreadCount } = useContext(NotificationsContext);
  const { errorColor, mainToolbar } = useTheme();
  return (
    <View>
      <MenuIcon />
      {dueRemindersCount + unReadThreadCount !== 0 && (
        <View
          testID="menu-badge"
          style={[styles.badge, { backgroundColor: errorColor, borderColor: mainToolbar.backgroundColor }]}
        />
      )}
    </View>
  );
}

/** How much of the account has come down, around the menu's icon. */
function SyncRing({ children }: { children: ReactNode }) {
  // The percentage is read here and not in MainToolbarItem, so a change of it doesn't by itself
  // render the button anew. 45 becomes a progress of 0.45, and a missing value counts as 0.
  const { backgroundSyncPercent } = useContext(SyncProgressContext);
  return (
    <TooltipAnchor
      tooltipLocation={TooltipLocation.NavEntry}
      position={TooltipPosition.TopLeft}
      offsets={{ vertical: 24.5, horizontal: -7 }}
    >
      <View>
        <View style={styles.around}>
          <CircularProgressBar
            progress={(backgroundSyncPercent ?? 0) / 100}
            size={38.2}
            strokeWidth={2.5}
            showBackCircle
            backCircleStrokeWidth={2.2}
            backCircleDashArray="0 4.2"
            backCircleRotationSpeed={14_000}
          />
        </View>
        {children}
      </View>
    </TooltipAnchor>
  );
}

/**
 * Used for both borders and, negated, for the row's margin, so the borders still coincide if this
 * width changes.
 */
const line = 1;
const styles = StyleSheet.create({
  bar: {
    width: '100%',
    borderTopWidth: line,
    ...shadows.bar,
    zIndex: 8,
    pointerEvents: 'box-none',
  },
  // This row's border lies on that of the bar.
  row: {
    height: mainToolbarContentHeight,
    marginTop: -line,
    borderTopWidth: line,
    flexDirection: 'row',
    justifyContent: 'space-between',
    alignItems: 'center',
  },
  // Align the icon with the texts above it. Nothing may reach beyond the edge, or a focus there would scroll the whole
  // screen.
  item: {
    paddingHorizontal: space.lg,
    height: '100%',
    justifyContent: 'center',
  },
  badge: {
    position: 'absolute',
    top: -1,
    end: -2,
    width: 10,
    height: 10,
    borderRadius: corners.round,
    borderWidth: 1.5,
  },
  around: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center' },
});
