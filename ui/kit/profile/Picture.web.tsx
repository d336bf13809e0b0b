import type { CSSProperties } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { isTooLarge } from '../../../core/imageSize';

interface Props {
  uri: string;
  style?: StyleProp<ViewStyle>;
  accessibilityLabel?: string | undefined;
}

/** Knows its size, but isn't decoded yet. Of a file that the browser can't read, the size is 0. */
async function load(uri: string): Promise<HTMLImageElement> {
  const image = new Image();
  await new Promise((done) => {
    image.onload = image.onerror = done;
    image.src = uri;
  });
  return image;
}
const hasTooMuch = ({ naturalWidth: width, naturalHeight: height }: HTMLImageElement) =>
  isTooLarge({ width, height });

/** Whether showing the picture would take more memory than a phone has. */
export async function isHugePicture(file: Blob): Promise<boolean> {
  const uri = URL.createObjectURL(file);
  const image = await load(uri);
  URL.revokeObjectURL(uri);
  return hasTooMuch(image);
}

/**
 * Waits until the picture can be drawn, for until then its box would be blank. Phones take photos that not every browser knows;
 * of a damaged one the beginning can be seen.
 */
export async function isDrawable(uri: string): Promise<boolean> {
  const image = await load(uri);
  if (hasTooMuch(image)) return false;
  await image.decode().catch(() => {});
  return image.naturalWidth > 0;
}

/** Fills its box. The plain element: it neither measures itself nor draws again when the picture is there. */
export const Picture = ({ uri, style, accessibilityLabel = '' }: Props) => (
  <View style={style}>
    <img src={uri} alt={accessibilityLabel} decoding="async" draggable={false} style={fill} />
  </View>
);

const fill: CSSProperties = { width: '100%', height: '100%', objectFit: 'cover', borderRadius: 'inherit' };
