import type { CSSProperties } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { isTooLarge } from '../../../core/imageSize';

interface Props {
  uri: string;
  style?: StyleProp<ViewStyle>;
  accessibilityLabel?: string | undefined;
}

/**
 * Waits until the picture can be drawn, for until then its box would be blank. Phones take photos that not every browser knows;
 * of a damaged one the beginning can be seen.
 */
export async function isDrawable(uri: string): Promise<boolean> {
  const image = new Image();
  // Then it knows its size, but isn't decoded yet.
  await new Promise((done) => {
    image.onload = image.onerror = done;
    image.src = uri;
  });
  if (isTooLarge({ width: image.naturalWidth, height: image.naturalHeight })) return false;
  await image.decode().catch(() => {});
  return image.naturalWidth > 0;
}

/** Fills its box. The plain element: it neither measures itself nor draws again when the picture is there. */
export const Picture = ({ uri, style, accessibilityLabel = '' }: Props) => (
  <View style={style}>
    <img src={uri} alt={accessibilityLabel} decoding="async" draggable={false} style={fill} />
  </View>
);

const fill: CSSProperties = {
  width: '100%',
  height: '100%',
  objectFit: 'cover',
  objectPosition: 'inherit',
  borderRadius: 'inherit',
};
