import type { ComponentProps } from 'react';
import { DatePicker } from '../../../host/web/DatePicker';
import { useFontScale } from '../environment';
import { fonts } from '../theme';
import { useTheme } from '../theme/ThemeProvider';

interface Props
  extends Pick<ComponentProps<typeof DatePicker>, 'accessibilityLabel' | 'opensAtOnce' | 'style'> {
  /** Only the time can be changed, and not the date. */
  value: Date;
  onChange(value: Date): void;
}
/** A time that looks like the text around it until it is touched. */
export function TimeField({ onChange, style, ...field }: Props) {
  const fontScale = useFontScale();
  return (
    <DatePicker
      {...field}
      mode="time"
      isDark={useTheme().name === 'Dark'}
      onChange={(_, time) => time && onChange(time)}
      style={{
        border: 'none',
        background: 'none',
        fontFamily: fonts.main.regular.fontFamily,
        ...style,
        ...(typeof style?.fontSize === 'number' && { fontSize: style.fontSize * fontScale }),
      }}
    />
  );
}
