/*
 * Draws a heading of the first run by its name: a title and, where the name has a second key, a
 * line below it. The name picks keys from `texts`, `usePersonalizationStrings` turns them into
 * words, and the theme gives the colours.
 */
import { balanced, HalcyonText, space, useTheme } from '../../kit';
import { usePersonalizationStrings } from './usePersonalizationStrings';

/** For each heading, the service's keys for its text and for the line below it. */
const texts = {
  welcome: ['welcome'],
  create: ['create_first_note'],
  choose: ['choose_what_note_is_for'],
  great: ['great'],
  whatToGetDone: ['what_to_get_done', 'pick_one'],
  almostDone: ['almost_done', 'help_you_get_set_up'],
  notifications: ['notification_title', 'notification_description'],
  letsGetSetup: ['letsGetSetup'],
  chooseGoal: ['chooseGoal'],
  whatAreYouUsingQuilldexFor: ['whatAreYouUsingQuilldexFor'],
  recap: ['recap'],
  blank: [],
} satisfies Record<string, readonly string[]>;
export type HeaderName = keyof typeof texts;

/** Draws nothing for unknown names. */
export function Header({ name }: { name: string }) {
  const { textColor, subHeaderColor } = useTheme().personalizedOnboarding;
  const string = usePersonalizationStrings();
  // Looks at own keys only, so that a name such as `toString` doesn't pick up what objects
  // inherit.
  const [title, note]: readonly string[] = Object.hasOwn(texts, name) ? texts[name as HeaderName] : [];
  // `blank` ends here too, as its list is empty.
  if (!title) return null;
  return (
    <>
      <HalcyonText role="heading" look="title" style={[balanced, { color: textColor }]}>
        {string(title)}
      </HalcyonText>
      {note && (
        <HalcyonText look="body" style={[balanced, { marginTop: space.sm, color: subHeaderColor }]}>
          {string(note)}
        </HalcyonText>
      )}
    </>
  );
}
