/*
 * Lets the user choose which part of a sheet to keep. The sheet is drawn once at scale 1 inside a
 * crop frame, which reports each new box; the last one goes to the caller with Done. Nothing is
 * cropped here: the caller changes the drawing and takes the overlay away.
 */
import { useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import type { DrawnBox, Sheet } from '../../../host/types';
import { textsOf } from '../../i18n';
import { CancelButton, Colors, CropFrame, DoneButton, host, useCloseHandler, useTheme } from '../../kit';
import { TopBar } from './TopBar';

const text = textsOf('Pintle');
/**
 * Strokes on the sheet do nothing while cropping.
 */
const nothing = () => {};

interface Props {
  sheet: Sheet;
  onDone(box: DrawnBox): void;
  onClose(): void;
}
/** Lies over the drawing until it is known what stays of it. */
export function CropOverlay({ sheet, onDone, onClose }: Props) {
  const { highlightColor, name } = useTheme();
  const { View: DrawingView } = host().drawing;
  // Stays undefined until the frame reports a box, and Done then closes like Cancel. A ref is
  // enough, since nothing drawn here depends on it.
  const box = useRef<DrawnBox>(undefined);
  useCloseHandler(true, onClose);
  return (
    <View style={[styles.cover, { backgroundColor: highlightColor }]}>
      <TopBar
        title={text('crop')}
        start={<CancelButton onPress={onClose} />}
        end={<DoneButton onPress={() => (box.current ? onDone(box.current) : onClose())} />}
      />
      <CropFrame
        size={sheet}
        accessibilityLabel={text('crop')}
        shade={name === 'Dark' ? 'rgba(16, 16, 16, 0.7)' : 'rgba(242, 242, 242, 0.7)'}
        cornerColor={Colors.OceanBoatBlueDark}
        onChange={(chosen) => {
          box.current = chosen;
        }}
      >
        <DrawingView
          {...sheet}
          zoom={{ x: 0, y: 0, scale: 1 }}
          isMoving={false}
          accessibilityLabel=""
          onStroke={nothing}
        />
      </CropFrame>
    </View>
  );
}

const styles = StyleSheet.create({
  cover: { position: 'absolute', start: 0, end: 0, top: 0, bottom: 0, zIndex: 2 },
});
