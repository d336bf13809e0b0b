/** As the suggested times read: 9:00 AM. */
export const formatReminderTime = (date: Date): string =>
  `${date.getHours() % 12 || 12}:${String(date.getMinutes()).padStart(2, '0')} ${date.getHours() < 12 ? 'AM' : 'PM'}`;
