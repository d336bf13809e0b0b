/*
 * Holds the offered intervals, in minutes as text, and finds the translated label for one.
 */
import { I18NTable, type TextKey, translate } from '../../i18n';

/** The lengths of `PasscodeIntervalValue` as their rows are named. */
export const PasscodeIntervals = {
  IMMEDIATELY: '0',
  AFTER_1_MIN: '1',
  AFTER_5_MIN: '5',
  AFTER_15_MIN: '15',
  AFTER_60_MIN: '60',
  AFTER_240_MIN: '240',
} as const;

/**
 * Keyed by the minutes as text, so a stored number has to become a string first.
 */
const labels: Readonly<Record<string, TextKey<'Settings'>>> = {
  [PasscodeIntervals.IMMEDIATELY]: 'passCodeFrequencyImmediately',
  [PasscodeIntervals.AFTER_1_MIN]: 'passCodeFrequency1Minute',
  [PasscodeIntervals.AFTER_5_MIN]: 'passCodeFrequency5Minutes',
  [PasscodeIntervals.AFTER_15_MIN]: 'passCodeFrequency15Minutes',
  [PasscodeIntervals.AFTER_60_MIN]: 'passCodeFrequency1Hour',
  [PasscodeIntervals.AFTER_240_MIN]: 'passCodeFrequency4Hours',
};
/**
 * A length with no row, say "7", is labelled as immediately.
 */
export const passcodeIntervalLabel = (interval: string): string =>
  translate(I18NTable.Settings, labels[interval] ?? 'passCodeFrequencyImmediately');
