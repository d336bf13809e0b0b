import { CheckIcon, Colors, corners, Disc, GrowingIcons, useTheme } from '../../kit';

/** A check box in the picture of a note. It grows with its tick and the words beside it. */
export function DrawnCheckBox({ isDone }: { isDone: boolean }) {
  const { primaryColor, iconTintColor } = useTheme();
  const edge = { borderWidth: 1.5, borderRadius: corners.thumbnail };
  const colors = isDone
    ? { backgroundColor: primaryColor, borderColor: primaryColor }
    : { borderColor: iconTintColor };
  return (
    <GrowingIcons>
      <Disc size={18} style={[edge, colors]}>
        {isDone ? <CheckIcon size={15} color={Colors.White} /> : null}
      </Disc>
    </GrowingIcons>
  );
}
