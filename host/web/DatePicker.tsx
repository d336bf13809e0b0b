import type { CSSProperties } from 'react';

interface Props {
  value: Date;
  minimumDate?: Date;
  maximumDate?: Date;
  accessibilityLabel: string;
  /** "dismissed" comes without a date. */
  onChange(event: { type: 'set' | 'dismissed' }, date?: Date): void;
  isDark: boolean;
  style?: CSSProperties;
}

const pad = (value: number, length: number) => String(value).padStart(length, '0');
/** As the field writes a day, in the device's own time zone. */
const dayOf = (date: Date | undefined): string | undefined =>
  date && `${pad(date.getFullYear(), 4)}-${pad(date.getMonth() + 1, 2)}-${pad(date.getDate(), 2)}`;

/** The device's own way to choose a day. */
export const DatePicker = ({
  value,
  minimumDate,
  maximumDate,
  accessibilityLabel,
  onChange,
  isDark,
  style,
}: Props) => (
  <input
    type="date"
    aria-label={accessibilityLabel}
    value={dayOf(value)}
    min={dayOf(minimumDate)}
    max={dayOf(maximumDate)}
    style={{ colorScheme: isDark ? 'dark' : 'light', ...style }}
    onChange={({ target }) => {
      const [year, month, day] = target.value.split('-').map(Number);
      // An emptied field is no day. One that is typed passes through days that aren't offered.
      if (!year || !month || !day || !target.validity.valid) return;
      const date = new Date(value);
      date.setFullYear(year, month - 1, day);
      onChange({ type: 'set' }, date);
    }}
  />
);
