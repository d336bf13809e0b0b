/*
 * Draws one row of a note's details in the form that rowStyle picks. A title returns first, Button
 * and Disclosure then share one pressable row, and the three label forms fall through to a plain
 * row with the label above its Value. Only the pressable forms report back, through onPress with
 * the row's id. A URL value opens its link through the host by itself.
 */
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native';
import { createLogger } from '../../../core/logger';
import { ArrowRightIcon, fonts, HalcyonText, host, looks, space, useTheme } from '../../kit';

const logger = createLogger('ui');

/**
 * NoteTitle is 0 and thus falsy, so a row style has to be compared with === and not tested for
 * truth.
 */
export const InfoRowStyle = {
  NoteTitle: 0,
  LabelKnownValue: 1,
  LabelUnknownValue: 2,
  LabelURLValue: 3,
  Disclosure: 4,
  Button: 5,
} as const;
export type InfoRowStyle = (typeof InfoRowStyle)[keyof typeof InfoRowStyle];

interface Props {
  id: string;
  rowStyle: InfoRowStyle;
  text: string;
  /**
   * Read by the three label forms only; a title or a pressable row ignores it.
   */
  subtext?: string;
  hasDivider?: boolean;
  isDisabled?: boolean;
  /** What the button has started is still running. */
  isBusy?: boolean;
  /**
   * Gets the row's id, so one handler can serve several rows. Label and title rows don't call it.
   */
  onPress?: (id: string) => void;
}
export function NoteInfoRow({ id, rowStyle, text, subtext, hasDivider, isDisabled, isBusy, onPress }: Props) {
  const { list, primaryColor } = useTheme();
  // React Native skips false and undefined entries in a style list, so each condition adds its
  // style or nothing. Later entries win, which lets a title replace the row's vertical padding.
  const frame = [
    styles.row,
    hasDivider && { borderBottomWidth: 1, borderBottomColor: list.dividerColor },
    isDisabled && styles.disabled,
  ];
  if (rowStyle === InfoRowStyle.NoteTitle)
    return (
      <View style={[frame, styles.title]}>
        <HalcyonText role="heading" look="title" style={[fonts.main.semiBold, { color: list.titleColor }]}>
          {text}
        </HalcyonText>
      </View>
    );
  const isButton = rowStyle === InfoRowStyle.Button;
  // A busy row can't be pressed either, which keeps a second press from starting the same work
  // again. It isn't faded, though: the frame looks at isDisabled alone, and busy shows as a
  // spinner and a paler text.
  if (isButton || rowStyle === InfoRowStyle.Disclosure)
    return (
      <Pressable
        role="button"
        disabled={isDisabled || isBusy}
        aria-busy={isBusy}
        onPress={() => onPress?.(id)}
        style={({ pressed }) => [
          frame,
          styles.pressable,
          pressed && { backgroundColor: list.highlightColor },
        ]}
      >
        {isBusy && <ActivityIndicator color={primaryColor} />}
        <HalcyonText
          style={[
            looks.name,
            { color: isBusy ? list.subtitleColor : isButton ? primaryColor : list.titleColor, flex: 1 },
          ]}
        >
          {text}
        </HalcyonText>
        {rowStyle === InfoRowStyle.Disclosure ? <ArrowRightIcon color={list.subtitleColor} /> : null}
      </Pressable>
    );
  return (
    <View style={frame}>
      <HalcyonText look="detail" numberOfLines={1} style={{ color: list.subtitleColor }}>
        {text}
      </HalcyonText>
      <Value rowStyle={rowStyle} text={subtext ?? ''} />
    </View>
  );
}

function Value({ rowStyle, text }: Pick<Props, 'rowStyle' | 'text'>) {
  const { list, selectionColor } = useTheme();
  if (rowStyle !== InfoRowStyle.LabelURLValue)
    return (
      <HalcyonText
        look="body"
        numberOfLines={2}
        style={
          rowStyle === InfoRowStyle.LabelUnknownValue
            ? { color: list.subtitleColor, fontStyle: 'italic' }
            : { color: list.titleColor }
        }
      >
        {text}
      </HalcyonText>
    );
  // A link that can't be opened is only logged, and the row stays as it was.
  const open = () => {
    host()
      .openURL(text)
      .catch((error) => logger.error('Failed to open link: ', error));
  };
  return (
    <HalcyonText
      role="link"
      look="body"
      numberOfLines={1}
      onPress={open}
      style={{ color: selectionColor, textDecorationLine: 'underline' }}
    >
      {text}
    </HalcyonText>
  );
}

const styles = StyleSheet.create({
  row: { minHeight: 56, paddingHorizontal: space.lg, paddingVertical: space.sm, justifyContent: 'center' },
  title: { paddingVertical: space.md },
  pressable: { flexDirection: 'row', alignItems: 'center', gap: space.md },
  disabled: { opacity: 0.5 },
});
