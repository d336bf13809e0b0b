/*
 * Places a picture within the area of its parent. The component measures that area at layout,
 * fitImage turns it and the picture's own size into a frame, and the picture is drawn there in
 * absolute position. Before the first layout nothing is drawn, as there is no area to fit into.
 */
import { useState } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { Colors, type PictureSource } from '../../kit';

interface Size {
  width?: number;
  height?: number;
}
interface Place {
  fillParent?: boolean;
  centerInParent?: boolean;
}
/** Where a picture lies in its area: as large as fits, or in its own size. */
export function fitImage(
  area: Required<Size>,
  { width, height }: Size,
  { fillParent = true, centerInParent = true }: Place = {},
) {
  const ratio = width && height ? width / height : undefined;
  // In an area of 300 by 200, a picture of 400 by 100 has the ratio 4, more than 1.5, so it
  // becomes 300 by 75 with top 62.5. One of 100 by 100 becomes 200 by 200 with left 50. Without a
  // ratio the whole area is taken.
  const isWide = ratio !== undefined && ratio > area.width / area.height;
  const fitted = {
    width: ratio !== undefined && !isWide ? area.height * ratio : area.width,
    height: isWide ? area.width / ratio : area.height,
  };
  // In its own size, a side that isn't given is taken from the fitted one.
  const size = fillParent ? fitted : { width: width ?? fitted.width, height: height ?? fitted.height };
  return {
    ...size,
    top: centerInParent ? (area.height - size.height) / 2 : 0,
    left: centerInParent ? (area.width - size.width) / 2 : 0,
  };
}

interface Props extends Place {
  source: Size & { image: PictureSource };
  border?: { width: number; color: string };
  parentViewStyle?: StyleProp<ViewStyle>;
}
/** A picture that is placed within the area of its parent. */
export function HalcyonImage({
  source: { image: Picture, ...own },
  border = { width: 0, color: Colors.White },
  parentViewStyle = { alignItems: 'center' },
  ...place
}: Props) {
  const [area, setArea] = useState<Required<Size>>();
  const frame = area && fitImage(area, own, place);
  return (
    <View
      style={[{ width: '100%', height: '100%' }, parentViewStyle]}
      onLayout={({ nativeEvent: { layout } }) => setArea({ width: layout.width, height: layout.height })}
    >
      {frame && (
        <View
          style={{ position: 'absolute', ...frame, borderWidth: border.width, borderColor: border.color }}
        >
          <Picture width={frame.width} />
        </View>
      )}
    </View>
  );
}
