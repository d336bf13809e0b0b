/*
 * Draws a circle holding either the cached photo or a figure. The same figure stands in while the
 * photo's copy is being fetched, so the circle is never blank meanwhile.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { I18NTable, translate } from '../../i18n';
import { useIconScale } from '../environment';
import { PersonIcon } from '../icons';
import { space } from '../theme';
import { useTheme } from '../theme/ThemeProvider';
import { CachedImage } from './CachedImage';

interface ProfileImageProps {
  source?: string | null;
  /** Takes the place of the usual look. */
  style?: StyleProp<ViewStyle>;
  circleSize?: number;
}

const usualSize = 36;

/** The round picture of a person, or a figure when there is none. */
export function ProfileImage({ source, style, circleSize }: ProfileImageProps) {
  const { collectionList, placeholder } = useTheme();
  const scale = useIconScale();
  const given = StyleSheet.flatten(style) ?? {};
  // circleSize comes first, then the width in the given style; 36 applies only when neither prop
  // is given.
  const usual = circleSize ?? (style ? given.width : usualSize);
  // A width such as '50%' can't be scaled, so no circle is computed and the style must bring its
  // own height and radius.
  const size = typeof usual === 'number' ? usual * scale : undefined;
  // At scale 1.5, a size of 36 gives a 54 wide box with radius 27. It comes after the style in the
  // list below and so overrides its measures.
  const circle = size === undefined ? null : { width: size, height: size, borderRadius: size / 2 };
  const figure = (
    <View style={[styles.figure, { backgroundColor: placeholder.backgroundColor }]}>
      <PersonIcon
        size={(typeof usual === 'number' ? usual : usualSize) * 0.6}
        color={placeholder.figureColor}
      />
    </View>
  );
  return (
    <View
      role="img"
      accessibilityLabel={translate(I18NTable.Sidebar, 'profilePictureAccessibilityLabel')}
      style={[
        { backgroundColor: collectionList.backgroundColor },
        style ?? styles.usual,
        circle,
        { overflow: 'hidden' },
      ]}
    >
      {source ? <CachedImage isKept source={source} defaultSource={figure} style={{ flex: 1 }} /> : figure}
    </View>
  );
}

const styles = StyleSheet.create({
  usual: { marginEnd: space.sm, marginTop: space.sm },
  figure: { flex: 1, alignItems: 'center', justifyContent: 'center' },
});
