/*
 * Draws the heading of a section in the side navigation: icon, name, marker, badges and, if the
 * section can open, an arrow. CollectionListHeader knows only its props.
 * CollectionListSectionHeader turns a section's description into those props, translates its
 * texts, and asks for measuring while an introduction points at that section. State such as being
 * open or current comes from the caller, and presses go back to it.
 */
import { useContext } from 'react';
import { StyleSheet, TouchableOpacity, View } from 'react-native';
import { next } from '../../base/onboardingFlow';
import { translate } from '../../i18n';
import {
  BadgeCount,
  Colors,
  corners,
  ExpandCollapseArrow,
  fonts,
  HalcyonText,
  heldOpacity,
  type IconComponent,
  OrbletAnchor,
  OrbletLocation,
  space,
  TooltipAnchor,
  TooltipPosition,
  useIsTypeLarge,
  useTheme,
} from '../../kit';
import { PersonalizationOnboardingContext } from '../../onboarding/firstRun/personalization';
import type { CollectionListSection } from './sections';
import { useOverlayHeight } from './WindowOverlay';

interface HeaderProps {
  title: string;
  Icon: IconComponent;
  /**
   * May be passed as undefined outright, as a section without one does; the default then applies.
   */
  orblet?: OrbletLocation | undefined;
  onPress(): void;
  /** What it leads to is on the screen now. */
  isCurrent?: boolean;
  betaMarkerText?: string;
  badgeCount?: number;
  /** Something in it is new to people from the older apps. */
  isNewBadgeVisible?: boolean;
  /**
   * Without this no arrow is drawn, and isExpanded and onExpand have no effect.
   */
  expandable?: boolean;
  isExpanded?: boolean;
  onExpand?: () => void;
  /** An introduction points at it. */
  shouldSetHeight?: boolean;
}
export function CollectionListHeader({
  title,
  Icon,
  orblet = OrbletLocation.None,
  onPress,
  isCurrent = false,
  betaMarkerText,
  badgeCount = 0,
  isNewBadgeVisible = false,
  expandable = false,
  isExpanded = false,
  onExpand,
  shouldSetHeight = false,
}: HeaderProps) {
  const { name, collectionList: colors, selectionColor } = useTheme();
  // Called on each render with the flag as its argument, since a hook can't be called
  // conditionally. The result is spread on the row's outer View.
  const measured = useOverlayHeight(shouldSetHeight);
  const isLarge = useIsTypeLarge();
  // Beside the arrow, many languages have no room for this one word. It gets smaller, since it can't take two lines.
  const isFitted = isLarge && expandable && !title.includes(' ');
  // Only in the dark theme does a section that is pointed at get a colour of its own. Being
  // current wins over it.
  const plain = shouldSetHeight && name === 'Dark' ? Colors.Gray30 : colors.backgroundColor;
  // In large type, an expandable “Anteckningsböcker” keeps one line and shrinks, while a name with
  // a space may take two lines. In normal type each has one line. The empty View pushes badges to
  // the far end; a fitted name grows to fill that room itself. The arrow stands outside the
  // pressable part, so pressing it opens the section without leading anywhere.
  return (
    <View
      {...measured}
      style={[styles.row, { backgroundColor: isCurrent ? colors.selectedRowColor : plain }]}
    >
      <TouchableOpacity
        role="link"
        activeOpacity={heldOpacity}
        aria-current={isCurrent ? 'page' : undefined}
        onPress={onPress}
        style={[styles.press, expandable && styles.besideArrow]}
      >
        <OrbletAnchor orbletLocation={orblet} onPressOutside={next}>
          <Icon color={isCurrent ? selectionColor : colors.iconTintColor} />
        </OrbletAnchor>
        <HalcyonText
          numberOfLines={isLarge && !isFitted ? 2 : 1}
          adjustsFontSizeToFit={isFitted}
          look="name"
          style={[
            isCurrent && fonts.main.semiBold,
            isFitted && { flexGrow: 1 },
            { flexShrink: 1, color: isCurrent ? selectionColor : colors.titleColor },
          ]}
        >
          {title}
        </HalcyonText>
        {betaMarkerText && (
          <HalcyonText look="small" style={[fonts.main.semiBold, { color: colors.iconTintColor }]}>
            {betaMarkerText.toUpperCase()}
          </HalcyonText>
        )}
        {(badgeCount > 0 || isNewBadgeVisible) && !isFitted && <View style={{ flex: 1 }} />}
        {badgeCount > 0 && <BadgeCount count={badgeCount} />}
        {isNewBadgeVisible && (
          <View style={[styles.new, { backgroundColor: selectionColor }]}>
            <HalcyonText look="small" style={[fonts.main.semiBold, { color: colors.backgroundColor }]}>
              {translate('ExistingUserOnboardingExperience', 'newFeatureBadge')}
            </HalcyonText>
          </View>
        )}
      </TouchableOpacity>
      {expandable && <ExpandCollapseArrow isExpanded={isExpanded} label={title} onPress={onExpand} />}
    </View>
  );
}

/**
 * What changes with the drawer's state; the rest of the heading follows from the section.
 */
type SectionProps = Pick<
  HeaderProps,
  'onPress' | 'isCurrent' | 'isNewBadgeVisible' | 'isExpanded' | 'onExpand'
>;
export function CollectionListSectionHeader({
  section: { key, title, icon, marker, tooltip, orblet, badgeCount, expandable },
  ...header
}: SectionProps & { section: CollectionListSection }) {
  // Compared with the section's key below, so at most the section named by the introduction is
  // measured.
  const { windowOverlay } = useContext(PersonalizationOnboardingContext);
  const head = (
    <CollectionListHeader
      {...header}
      title={translate('Collections', title)}
      Icon={icon}
      orblet={orblet}
      betaMarkerText={marker && translate('Collections', marker)}
      badgeCount={badgeCount}
      expandable={expandable}
      shouldSetHeight={windowOverlay === key}
    />
  );
  // Compared with undefined and not just tested for truth, so a location whose value is 0 would
  // keep its anchor.
  if (tooltip === undefined) return head;
  return (
    <TooltipAnchor tooltipLocation={tooltip} position={TooltipPosition.BottomLeft} style={{ flex: 1 }}>
      {head}
    </TooltipAnchor>
  );
}

/**
 * The pressable part takes the full height of the row, so that presses above and below the text
 * count too. paddingEnd overrides paddingHorizontal on that one side.
 */
const styles = StyleSheet.create({
  row: { flex: 1, flexDirection: 'row', alignItems: 'center' },
  new: { paddingHorizontal: space.sm, borderRadius: corners.round },
  press: {
    flex: 1,
    height: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    paddingHorizontal: space.lg,
  },
  // The arrow brings room of its own.
  besideArrow: { paddingEnd: 0 },
});
