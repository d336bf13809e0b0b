/*
 * Draws the outline of a card inside CardFrame, without onPress, so it can't be pressed, and
 * hidden from screen readers. A note gets a grey picture area above two lines; a notebook has the
 * spine and the lines alone.
 */
import { View } from 'react-native';
import { PlaceholderLine, space, useTheme } from '../../kit';
import { CARD_PICTURE_HEIGHT, CardFrame } from './CardFrame';

/** A grey shape in the place of a card that isn't known yet. */
export function PlaceholderCard({ isNotebook = false }: { isNotebook?: boolean | undefined }) {
  const { shimmerColorPrimary } = useTheme().home;
  return (
    <View aria-hidden testID="card-to-come">
      <CardFrame isNotebook={isNotebook}>
        {!isNotebook && (
          <View style={{ height: CARD_PICTURE_HEIGHT, backgroundColor: shimmerColorPrimary }} />
        )}
        <View style={{ padding: space.md }}>
          <PlaceholderLine width={90} color={shimmerColorPrimary} />
          <PlaceholderLine width={60} color={shimmerColorPrimary} />
        </View>
      </CardFrame>
    </View>
  );
}
