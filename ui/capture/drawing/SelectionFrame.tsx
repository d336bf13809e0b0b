/*
 * Draws a frame, a handle at each corner and a delete button around the selection, and turns drags
 * into new boxes. It holds no state: a drag reports a changed box through `onDrag`, and the parent
 * must pass that box back as `box` for the layout to follow. Both kinds of drag start from the box
 * that `DragHandle` hands back as `from`. The end of a drag is reported separately through
 * `onDrop`.
 */
import { StyleSheet, View } from 'react-native';
import type { DrawnBox } from '../../../host/types';
import { textsOf } from '../../i18n';
import { Colors, corners, DragHandle, HeaderImageButton, shadows, TrashIcon, useTheme } from '../../kit';

const text = textsOf('InkScreen');

const HANDLE = 44;
const BUTTON = 44;
const GAP = 12;
const SMALLEST = 8;
/**
 * Factors for width and height: [1, 0] is the top right corner. The same pair also tells a drag
 * which edges move.
 */
const sides = [
  [0, 0],
  [1, 0],
  [0, 1],
  [1, 1],
] as const;

interface Props {
  /** On the screen. */
  box: DrawnBox;
  onDrag(box: DrawnBox): void;
  onDrop(): void;
  onDelete(): void;
}
/** Around the selection: it is moved as a whole, pulled larger by a corner, or thrown away. */
export function SelectionFrame({ box, onDrag, onDrop, onDelete }: Props) {
  const { errorColor, bgPrimaryColor } = useTheme();
  const { x, y, width, height } = box;
  // With y = 40 this is 40 - 44 - 12 = -16, above the screen, so the button goes below the frame
  // instead.
  const top = y - BUTTON - GAP;
  return (
    <>
      <DragHandle
        value={box}
        onMove={(from, right, down) => onDrag({ ...from, x: from.x + right, y: from.y + down })}
        onEnd={onDrop}
        style={[styles.frame, { left: x, top: y, width, height }]}
      />
      {sides.map(([across, down]) => (
        <DragHandle
          key={`${across}${down}`}
          value={box}
          onMove={(from, right, below) => {
            // A left handle widens the box when it is pulled left, hence the minus. The minimum
            // keeps the box from turning inside out.
            const wider = Math.max(SMALLEST, from.width + (across ? right : -right));
            const higher = Math.max(SMALLEST, from.height + (down ? below : -below));
            // The opposite corner stays put. With x = 10 and width = 100, a left handle pulled 30
            // to the right gives width 70 and x = 40, so the right edge remains at 110.
            onDrag({
              x: across ? from.x : from.x + from.width - wider,
              y: down ? from.y : from.y + from.height - higher,
              width: wider,
              height: higher,
            });
          }}
          onEnd={onDrop}
          style={[
            styles.handle,
            { left: x + across * width - HANDLE / 2, top: y + down * height - HANDLE / 2 },
          ]}
        >
          <View style={styles.knob} />
        </DragHandle>
      ))}
      <View
        style={[
          styles.button,
          { backgroundColor: bgPrimaryColor },
          { left: x + width / 2 - BUTTON / 2, top: top < 0 ? y + height + GAP : top },
        ]}
      >
        <HeaderImageButton
          image={TrashIcon}
          tintColor={errorColor}
          accessibilityLabel={text('inkDeleteSelected')}
          onPress={onDelete}
        />
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  frame: {
    borderWidth: 1.5,
    borderStyle: 'dashed',
    borderColor: Colors.OceanBoatBlueDark,
    backgroundColor: 'rgba(0, 129, 194, 0.08)',
  },
  handle: { width: HANDLE, height: HANDLE, alignItems: 'center', justifyContent: 'center' },
  knob: {
    width: 12,
    height: 12,
    borderRadius: corners.round,
    borderWidth: 1.5,
    borderColor: Colors.OceanBoatBlueDark,
    backgroundColor: Colors.White,
  },
  button: {
    position: 'absolute',
    width: BUTTON,
    height: BUTTON,
    borderRadius: corners.round,
    alignItems: 'center',
    justifyContent: 'center',
    ...shadows.low,
  },
});
