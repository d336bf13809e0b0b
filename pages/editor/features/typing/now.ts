import { dateFormat } from '../../../../core/dateFormat';

const nowAs = (form: Intl.DateTimeFormatOptions) => (): string =>
  dateFormat(document.documentElement.lang, form).format(new Date());

/** What Shift, Alt and these letters write, in the app's language. */
export const now = { d: nowAs({ dateStyle: 'medium' }), t: nowAs({ timeStyle: 'short' }) };
