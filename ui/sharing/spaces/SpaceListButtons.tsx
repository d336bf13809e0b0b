/*
 * Draws the list buttons for creating a space and for the options menu. The menu holds an entry
 * for a new space and a sort row made from `screenName` and the user's preferences.
 */
import { useTransitionSafePush, useUserPreferences } from '../../data';
import { I18NTable, textsOf, translate } from '../../i18n';
import { PlusIcon } from '../../kit';
import { ListButtons } from '../../notes/options/ListButtons';
import { sortRow } from './sortRow';

const text = textsOf('Actions');

/** For the list of spaces and for their directory, each with an order of its own. */
export function SpaceListButtons({ screenName }: { screenName: 'spaceList' | 'spaceDirectory' }) {
  const push = useTransitionSafePush();
  const preferences = useUserPreferences();
  // Shared by the button and the menu entry, so both open the same screen.
  const createSpace = () => push('SpaceEditingStack');
  return (
    <ListButtons
      createLabel={text('createSpaceActionTitle')}
      onCreate={createSpace}
      optionsLabel={translate(I18NTable.MainNavigation, 'spaceListOptionsAccessibilityLabel')}
      options={() => [
        {
          key: 'newSpace',
          title: text('addSpaceActionTitle'),
          image: PlusIcon,
          onDismissAfterPress: createSpace,
        },
        sortRow(screenName, preferences),
      ]}
    />
  );
}
