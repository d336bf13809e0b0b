import { View } from 'react-native';
import { CheckIcon, Colors, corners, Disc, GrowingIcons, looks, useFontScale, useTheme } from '../../kit';

/** A check box in the picture of a note, level with the first line beside it. It grows with its tick and the words. */
export function DrawnCheckBox({ isDone }: { isDone: boolean }) {
  const { primaryColor, iconTintColor } = useTheme();
  const edge = { borderWidth: 1.5, borderRadius: corners.thumbnail };
  const colors = isDone
    ? { backgroundColor: primaryColor, borderColor: primaryColor }
    : { borderColor: iconTintColor };
  return (
    <View style={{ height: looks.body.lineHeight * useFontScale(), justifyContent: 'center' }}>
      <GrowingIcons>
        <Disc size={18} style={[edge, colors]}>
          {isDone ? <CheckIcon size={15} color={Colors.White} /> : null}
        </Disc>
      </GrowingIcons>
    </View>
  );
}
