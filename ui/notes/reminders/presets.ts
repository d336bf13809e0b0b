/*
 * Defines the suggested reminder dates in the order in which they are listed.
 */
import { addDaysToDate, getDayStartDate } from '../../data';
import { textsOf } from '../../i18n';

const text = textsOf('Reminders');

const defaultHoursValue = 9;
/**
 * Worked out at each call, so the dates move on after midnight. At 14:30 on 5 March, morningIn(2)
 * gives 7 March, 9:00.
 */
const morningIn = (days: number) => (): Date => {
  const day = addDaysToDate(getDayStartDate(new Date()), days);
  day.setHours(defaultHoursValue);
  return day;
};

export interface Preset {
  id: 'Tomorrow' | 'TwoDays' | 'Week' | 'NoDueDate';
  text: string;
  getDate(): Date | undefined;
}
const tomorrowPreset: Preset = {
  id: 'Tomorrow',
  text: text('presetElTextTomorrow'),
  getDate: morningIn(1),
};
const twoDaysPreset: Preset = {
  id: 'TwoDays',
  text: text('presetElTextTwoDays'),
  getDate: morningIn(2),
};
const weekPreset: Preset = { id: 'Week', text: text('presetElTextWeek'), getDate: morningIn(7) };
const noDueDatePreset: Preset = {
  id: 'NoDueDate',
  text: text('presetElTextNoDueDate'),
  // Undefined is itself a choice here: a reminder without a date.
  getDate: () => undefined,
};
export const presetListData: readonly Preset[] = [tomorrowPreset, twoDaysPreset, weekPreset, noDueDatePreset];
