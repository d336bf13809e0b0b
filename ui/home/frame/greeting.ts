/*
 * Makes the two lines that greet the user, from a time that the caller passes in; nothing here
 * reads the clock.
 */
import { formatLongDateForLocale, formatProfileName, NameType } from '../../data';
import { getLocale, type TextKey, textsOf } from '../../i18n';

const text = textsOf('Home');

const greetings = {
  morning: ['homeGreetingsGoodMorning', 'homeGreetingsGoodMorningName'],
  afternoon: ['homeGreetingsGoodAfternoon', 'homeGreetingsGoodAfternoonName'],
  evening: ['homeGreetingsGoodEvening', 'homeGreetingsGoodEveningName'],
} as const satisfies Record<string, readonly [TextKey<'Home'>, TextKey<'Home'>]>;

export function greetingAt(now: Date, name: string | null | undefined): string {
  const hour = now.getHours();
  // The hours from 3 to 11 are morning, 12 to 16 afternoon, and the rest evening, so 2 at night
  // still is.
  const [plain, withName] =
    greetings[hour >= 3 && hour < 12 ? 'morning' : hour >= 12 && hour < 17 ? 'afternoon' : 'evening'];
  // An empty name counts as none.
  return name ? text(withName, { DISPLAY_NAME: formatProfileName(name, NameType.First) }) : text(plain);
}
export const dateLineAt = (now: Date): string => formatLongDateForLocale(now).toLocaleUpperCase(getLocale());
