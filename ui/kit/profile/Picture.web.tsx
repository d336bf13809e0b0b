import type { CSSProperties } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';

interface Props {
  uri: string;
  style?: StyleProp<ViewStyle>;
  accessibilityLabel?: string | undefined;
}

/** Until then the box would be blank. One that can't be drawn is none the worse for it. */
export async function whenDrawable(uri: string): Promise<void> {
  const image = new Image();
  image.src = uri;
  await image.decode().catch(() => {});
}

/** Fills its box. The plain element: it neither measures itself nor draws again when the picture is there. */
export const Picture = ({ uri, style, accessibilityLabel = '' }: Props) => (
  <View style={style}>
    <img src={uri} alt={accessibilityLabel} decoding="async" draggable={false} style={fill} />
  </View>
);

const fill: CSSProperties = { width: '100%', height: '100%', objectFit: 'cover', borderRadius: 'inherit' };
