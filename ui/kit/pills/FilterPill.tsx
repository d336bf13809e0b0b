/*
 * Draws filters as rounded pills with an optional picture, a label and a remove button.
 * FilterCollection maps plain filters to pill properties, FilterPillCollection fills in theme
 * defaults and lays the pills out in wrapping rows, and FilterPill draws one. Presses travel the
 * other way: the pill reports its id, and FilterCollection's handlers turn that back into the
 * filter itself. Nothing here takes a pill out of the list; that is up to whoever owns it.
 */
import { useEffect, useState } from 'react';
import { type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native';
import { createLogger } from '../../../core/logger';
import { otherUsersProfileQuery } from '../../data/documents/user';
import { barFontScale, useSafeAreaInsets } from '../environment';
import { CloseIcon, type PictureLike, TintedPicture } from '../icons';
import { ProfileImage } from '../profile';
import { HalcyonText } from '../text';
import { looks, space } from '../theme';
import { useTheme } from '../theme/ThemeProvider';
import { PillBody, PillRemoveButton, pillStyle } from './PillFrame';

const log = createLogger('ui');

interface FilterProfileImageProps {
  /** The profile to take the picture from when there is no `photoUrl`. */
  id?: string | null;
  photoUrl?: string | null;
  style?: StyleProp<ViewStyle>;
}
export function FilterProfileImage({ id, photoUrl, style }: FilterProfileImageProps) {
  const [fetched, setFetched] = useState<string | null>(null);
  useEffect(() => {
    if (photoUrl || !id) return;
    // Belongs to this run of the effect. When id changes or the pill goes, the cleanup clears it,
    // so a late answer for the earlier id can't replace the newer picture.
    let isWanted = true;
    otherUsersProfileQuery.execute({ id }).then(
      (profile) => isWanted && setFetched(profile?.photoUrl ?? null),
      (error) => log.error('Could not get profile: ', error),
    );
    return () => {
      isWanted = false;
    };
  }, [id, photoUrl]);
  return <ProfileImage source={fetched ?? photoUrl} style={style} />;
}

export interface FilterPillProps {
  id: string;
  label: string;
  /**
   * Ignored on a suggested pill, which takes the theme's colour. It also tints the icon.
   */
  labelColor?: string;
  background?: string;
  /** Only suggested, not chosen yet: drawn with a dashed line, and without a button that removes it. */
  suggested?: boolean;
  /** Marks a filter that can't stay, in a way that doesn't need colours to be seen. */
  outlineColor?: string;
  textStyles?: StyleProp<TextStyle>;
  /**
   * The gap between picture or icon and label; without either it isn't used there. Any value, even
   * 0, also sets the margin after the label to 0.
   */
  labelMargin?: number;
  icon?: PictureLike;
  closeButtonColor?: string;
  closeButtonIcon?: PictureLike;
  onPress?: (id: string) => void;
  onPressDelete?: (id: string) => void;
  profileID?: string | null;
  profileImageUrl?: string | null;
}
export function FilterPill({
  id,
  label,
  labelColor,
  background,
  suggested = false,
  outlineColor,
  textStyles,
  labelMargin,
  icon,
  closeButtonColor,
  closeButtonIcon,
  onPress,
  onPressDelete,
  profileID,
  profileImageUrl,
}: FilterPillProps) {
  const { pill } = useTheme();
  const color = suggested ? pill.suggestedLabelColor : labelColor;
  // An id alone is enough, so the picture's place is taken before its address is known. A picture
  // wins over an icon.
  const hasPicture = Boolean(profileID || profileImageUrl);
  // Room after the label, on top of what the remove button has around its icon. At bar scale 1
  // that button takes 24: a custom icon of 18 leaves 3 per side, so -2 + 3 = 1 in sight; the
  // default of 14 leaves 5, so 6 + 5 = 11.
  const beforeRemove = suggested || labelMargin !== undefined ? 0 : closeButtonIcon ? -2 : 6;
  return (
    <View
      style={[
        styles.pill,
        suggested
          ? [
              styles.suggested,
              { backgroundColor: pill.suggestedBackgroundColor, borderColor: pill.suggestedBorderColor },
            ]
          : { backgroundColor: background },
        outlineColor ? { borderWidth: 1, borderColor: outlineColor } : null,
      ]}
    >
      <PillBody onPress={onPress && (() => onPress(id))}>
        {hasPicture ? (
          <FilterProfileImage id={profileID} photoUrl={profileImageUrl} style={styles.person} />
        ) : icon ? (
          <TintedPicture picture={icon} tint={color} size={16} />
        ) : null}
        <HalcyonText
          look="body"
          numberOfLines={1}
          maxFontSizeMultiplier={barFontScale}
          style={[
            styles.label,
            { color, marginStart: hasPicture || icon ? (labelMargin ?? space.xs) : space.xs },
            { marginEnd: beforeRemove },
            textStyles,
          ]}
        >
          {label}
        </HalcyonText>
      </PillBody>
      {!suggested && onPressDelete && (
        <PillRemoveButton
          label={label}
          image={closeButtonIcon}
          size={closeButtonIcon ? 18 : 14}
          color={closeButtonColor}
          onPress={() => onPressDelete(id)}
        />
      )}
    </View>
  );
}

interface FilterPillCollectionProps {
  /**
   * Null and undefined entries are skipped, so a caller can leave gaps. Ids serve as keys and must
   * differ.
   */
  selectedPills: readonly (Omit<FilterPillProps, 'onPress'> | null | undefined)[];
  onPressDelete?: (id: string) => void;
}
/**
 * Each entry is spread before the defaults: a later property wins, so an explicit undefined in an
 * entry can't wipe out a theme colour. An entry's own onPressDelete goes before the shared one;
 * with neither, no remove button is drawn.
 */
export function FilterPillCollection({ selectedPills, onPressDelete }: FilterPillCollectionProps) {
  const { pill, list } = useTheme();
  const { left, right } = useSafeAreaInsets();
  return (
    <View
      style={[
        styles.collection,
        { backgroundColor: list.backgroundColor, marginStart: space.lg + left, marginEnd: space.lg + right },
      ]}
    >
      {selectedPills.map(
        (each) =>
          each && (
            <FilterPill
              key={each.id}
              {...each}
              labelColor={each.labelColor ?? pill.labelColor}
              background={each.background ?? pill.backgroundColor}
              closeButtonColor={each.closeButtonColor ?? pill.closeBtnColor}
              onPressDelete={each.onPressDelete ?? onPressDelete}
            />
          ),
      )}
    </View>
  );
}

/** What a search or a list is narrowed down by. */
export interface Filter {
  /**
   * Makes the pill's id and React key, so two filters shown together need different queries.
   */
  query: string;
  label: string;
  icon?: PictureLike;
  backgroundColor?: string;
  closeButtonIcon?: PictureLike;
  profileID?: string | null;
  profileImageUrl?: string | null;
}
interface FilterCollectionProps<F extends Filter> {
  filters: readonly F[];
  onPressDelete(filter: F): void;
}
export function FilterCollection<F extends Filter>({ filters, onPressDelete }: FilterCollectionProps<F>) {
  const { pill } = useTheme();
  return (
    <FilterPillCollection
      selectedPills={filters.map((filter) => ({
        id: `pill-${filter.query}`,
        label: filter.label,
        icon: filter.icon,
        labelColor: pill.filterLabelColor,
        background: filter.backgroundColor ?? pill.filterBackgroundColor,
        closeButtonColor: pill.filterCloseBtnColor,
        closeButtonIcon: filter.closeButtonIcon ?? CloseIcon,
        profileID: filter.profileID,
        profileImageUrl: filter.profileImageUrl,
        onPressDelete: () => onPressDelete(filter),
      }))}
    />
  );
}

/**
 * The pill's minimum height of 28 is also what PillFrame's press area shrinks to in the layout;
 * change both together.
 */
const styles = StyleSheet.create({
  pill: {
    ...pillStyle,
    minHeight: 28,
    marginEnd: 7,
    marginBottom: space.sm,
    paddingStart: space.sm,
    paddingEnd: space.sm,
  },
  suggested: { borderWidth: 1, borderStyle: 'dashed' },
  person: { width: 20, height: 20, borderRadius: 10 },
  label: { ...looks.body, maxWidth: 275, flexShrink: 1 },
  collection: { flexDirection: 'row', flexWrap: 'wrap' },
});
