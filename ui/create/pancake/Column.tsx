/*
 * Lays out one column of menu rows and gives each the common width, the widest allowed width and
 * the height known for its number. Sizes measured by the rows travel back up with that number, so
 * the owner can keep heights for two columns side by side. The owner's next render then brings the
 * adjusted sizes down again.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { type ButtonAction, NoteEventCreationButtonLabels } from '../../data';
import { FadeInOut, space } from '../../kit';
import { isOffered, useItem } from '../items';
import { ActionItem } from './ActionItem';

const startHeight = 40;

interface Props {
  selectedButtons: readonly ButtonAction[];
  columnWidth: number;
  buttonMaxWidth: number;
  /** The height of each row, by its number. Missing rows have the height of one line. */
  rowHeights: Readonly<Record<number, number>>;
  rowsVisible: number;
  onUpdateSize: (width: number, height: number, row: number) => void;
  isClosing: boolean;
  style?: StyleProp<ViewStyle>;
}
/** The rows are numbered from the button upwards. Things that can't be created here have no row, but keep their number. */
export function Column({
  selectedButtons,
  columnWidth,
  buttonMaxWidth,
  rowHeights,
  rowsVisible,
  onUpdateSize,
  isClosing,
  style,
}: Props) {
  return (
    <View style={[styles.column, style]}>
      {selectedButtons.filter(isOffered).map((action, place) => {
        // The list runs from top to bottom, but the numbers run the other way: with three offered
        // actions, places 0, 1 and 2 become rows 3, 2 and 1.
        const row = selectedButtons.length - place;
        const isHidden = row > rowsVisible;
        return (
          <FadeInOut key={action} visible={isHidden} ignoreInitial duration={isClosing ? 65 : 300}>
            <Row
              action={action}
              buttonSize={{
                minWidth: columnWidth,
                maxWidth: buttonMaxWidth,
                height: rowHeights[row] ?? startHeight,
                onUpdateSize: (width, height) => onUpdateSize(width, height, row),
              }}
            />
          </FadeInOut>
        );
      })}
    </View>
  );
}

interface ButtonSize {
  minWidth: number;
  maxWidth: number;
  height: number;
  onUpdateSize: (width: number, height: number) => void;
}
/**
 * A component of its own, because useItem is a hook and can't be called inside a loop whose length
 * changes.
 */
function Row({ action, buttonSize }: { action: ButtonAction; buttonSize: ButtonSize }) {
  // The colour is left out, since the row has no property for it.
  const { colour: _, ...item } = useItem(action, NoteEventCreationButtonLabels.Pancake);
  const { height, ...size } = buttonSize;
  return <ActionItem {...item} {...size} minHeight={height} />;
}

const styles = StyleSheet.create({ column: { gap: space.sm } });
