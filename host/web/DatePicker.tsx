import type { CSSProperties } from 'react';

interface Props {
  /** A day, when absent. */
  mode?: 'date' | 'time';
  value: Date;
  minimumDate?: Date;
  maximumDate?: Date;
  accessibilityLabel: string;
  /** "dismissed" comes without a date. */
  onChange(event: { type: 'set' | 'dismissed' }, date?: Date): void;
  isDark: boolean;
  /** Where it is drawn because of a press, the device's own window opens with it. */
  opensAtOnce?: boolean;
  style?: CSSProperties;
}

const pad = (value: number, length: number) => String(value).padStart(length, '0');
/** As the field writes a day, in the device's own time zone. */
const dayOf = (date: Date | undefined): string | undefined =>
  date && `${pad(date.getFullYear(), 4)}-${pad(date.getMonth() + 1, 2)}-${pad(date.getDate(), 2)}`;

const timeOf = (date: Date): string => `${pad(date.getHours(), 2)}:${pad(date.getMinutes(), 2)}`;

function open(field: HTMLInputElement | null): void {
  if (!field) return;
  field.focus();
  try {
    field.showPicker();
  } catch {
    // This browser opens it with a press on the field alone.
  }
}

/** The device's own way to choose a day or a time; the rest of the value stays. */
export const DatePicker = ({
  mode = 'date',
  value,
  minimumDate,
  maximumDate,
  accessibilityLabel,
  onChange,
  isDark,
  opensAtOnce = false,
  style,
}: Props) => (
  <input
    {...(opensAtOnce && { ref: open })}
    type={mode}
    aria-label={accessibilityLabel}
    value={mode === 'time' ? timeOf(value) : dayOf(value)}
    {...(mode === 'date' && { min: dayOf(minimumDate), max: dayOf(maximumDate) })}
    style={{ colorScheme: isDark ? 'dark' : 'light', ...style }}
    onChange={({ target }) => {
      if (mode === 'time') {
        const [hours, minutes] = target.value.split(':').map(Number);
        if (hours === undefined || minutes === undefined) return;
        const time = new Date(value);
        time.setHours(hours, minutes, 0, 0);
        onChange({ type: 'set' }, time);
        return;
      }
      const [year, month, day] = target.value.split('-').map(Number);
      // An emptied field is no day. One that is typed passes through days that aren't offered.
      if (!year || !month || !day || !target.validity.valid) return;
      const date = new Date(value);
      date.setFullYear(year, month - 1, day);
      onChange({ type: 'set' }, date);
    }}
  />
);
