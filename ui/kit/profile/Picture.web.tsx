import type { CSSProperties } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';

interface Props {
  uri: string;
  style?: StyleProp<ViewStyle>;
  accessibilityLabel?: string | undefined;
}

/** Fills its box. The plain element: it neither measures itself nor draws again when the picture is there. */
export const Picture = ({ uri, style, accessibilityLabel = '' }: Props) => (
  <View style={style}>
    <img src={uri} alt={accessibilityLabel} decoding="async" draggable={false} style={fill} />
  </View>
);

const fill: CSSProperties = { width: '100%', height: '100%', objectFit: 'cover', borderRadius: 'inherit' };
