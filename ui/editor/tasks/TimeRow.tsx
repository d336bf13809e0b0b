import { Pressable, StyleSheet, View } from 'react-native';
import { DatePicker } from '../../../host/web/DatePicker';
import { textsOf } from '../../i18n';
import { ClockIcon, CloseIcon, HalcyonText, HeaderImageButton, looks, space, useTheme } from '../../kit';

const text = textsOf('Tasks');

interface Props {
  /** Only its time counts. */
  value: Date;
  /** False for the whole day. */
  hasTime: boolean;
  onChange(value: Date): void;
  /** Absent where a time is needed. */
  onToggle?: (hasTime: boolean) => void;
}
export function TimeRow({ value, hasTime, onChange, onToggle }: Props) {
  const { primaryColor, name } = useTheme();
  if (!hasTime)
    return (
      <Pressable role="button" onPress={() => onToggle?.(true)} style={styles.row}>
        <ClockIcon />
        <HalcyonText style={looks.name}>{text('addTime')}</HalcyonText>
      </Pressable>
    );
  return (
    <View style={styles.row}>
      <ClockIcon />
      <HalcyonText style={[looks.name, styles.label]}>{text('time')}</HalcyonText>
      <DatePicker
        mode="time"
        accessibilityLabel={text('time')}
        value={value}
        isDark={name === 'Dark'}
        onChange={(_, time) => time && onChange(time)}
        style={{ ...timeStyle, color: primaryColor }}
      />
      {onToggle ? (
        <HeaderImageButton
          image={CloseIcon}
          accessibilityLabel={text('removeTime')}
          onPress={() => onToggle(false)}
        />
      ) : null}
    </View>
  );
}

const timeStyle = {
  border: 'none',
  background: 'none',
  fontFamily: 'Source Sans Pro, sans-serif',
  fontSize: looks.name.fontSize,
  minHeight: 44,
} as const;
const styles = StyleSheet.create({
  row: {
    minHeight: 50,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.lg,
    paddingLeft: 20,
    paddingRight: space.sm,
  },
  label: { flex: 1 },
});
