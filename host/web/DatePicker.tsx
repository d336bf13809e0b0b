import { type CSSProperties, useState } from 'react';

interface Props {
  /** "date" by default. */
  mode?: 'date' | 'time';
  value: Date;
  minimumDate?: Date;
  maximumDate?: Date;
  accessibilityLabel: string;
  /** There is no date if the type is "dismissed". */
  onChange(event: { type: 'set' | 'dismissed' }, date?: Date): void;
  isDark: boolean;
  /**
   * Whether to open the device's own window at once. That needs a press, so only set it if the picker is shown because of
   * one.
   */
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
    // This browser opens the window only when the field itself is pressed.
  }
}

/** The device's own control for a day or a time. The other part of the value stays as it is. */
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
}: Props) => {
  /** What the field holds while somebody types, which isn't a whole day yet. */
  const [typed, setTyped] = useState<string>();
  return (
    <input
      {...(opensAtOnce && { ref: open })}
      type={mode}
      aria-label={accessibilityLabel}
      value={typed ?? (mode === 'time' ? timeOf(value) : dayOf(value))}
      {...(mode === 'date' && { min: dayOf(minimumDate), max: dayOf(maximumDate) })}
      style={{ colorScheme: isDark ? 'dark' : 'light', ...style }}
      onBlur={() => setTyped(undefined)}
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
        // The year 2028 begins as the year 2.
        const isWhole = year && year > 999 && month && day && target.validity.valid;
        setTyped(isWhole ? undefined : target.value);
        if (!isWhole) return;
        const date = new Date(value);
        date.setFullYear(year, month - 1, day);
        onChange({ type: 'set' }, date);
      }}
    />
  );
};
