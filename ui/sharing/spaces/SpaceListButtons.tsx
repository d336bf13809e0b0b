import { useTransitionSafeNavigate, useTransitionSafePush, useUserPreferences } from '../../data';
import { I18NTable, textsOf, translate } from '../../i18n';
import { HeaderImageButton, OverflowButton, PlusIcon } from '../../kit';
import { sortRow } from './sortRow';

const text = textsOf('Actions');

/** For the list of spaces and for their directory, each with an order of its own. */
export function SpaceListButtons({ screenName }: { screenName: 'spaceList' | 'spaceDirectory' }) {
  const push = useTransitionSafePush();
  const navigate = useTransitionSafeNavigate();
  const preferences = useUserPreferences();
  const createSpace = () => push('SpaceEditingStack');
  const showOptions = () => {
    const newSpace = {
      key: 'newSpace',
      title: text('addSpaceActionTitle'),
      image: PlusIcon,
      onDismissAfterPress: createSpace,
    };
    const data = [newSpace, sortRow(screenName, preferences)];
    navigate({
      routeName: 'ActionSheet',
      params: { sections: [{ key: 'main-options', title: null, data }] },
    });
  };
  return (
    <>
      <HeaderImageButton
        image={PlusIcon}
        accessibilityLabel={text('createSpaceActionTitle')}
        onPress={createSpace}
      />
      <OverflowButton
        accessibilityLabel={translate(I18NTable.MainNavigation, 'spaceListOptionsAccessibilityLabel')}
        onPress={showOptions}
      />
    </>
  );
}
