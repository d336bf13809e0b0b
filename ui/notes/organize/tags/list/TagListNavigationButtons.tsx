/*
 * Draws the buttons in the bar of the tag list: one to finish while the list is being edited,
 * otherwise one to create a tag and one for further options. The caller holds the edit mode, and
 * this component ends it through `stopEditMode` once the list has become empty.
 */
import { useEffect } from 'react';
import { next } from '../../../../base/onboardingFlow';
import {
  allTagsWithHierarchyQuery,
  useIsBusinessUser,
  useSubscription,
  useTransitionSafePush,
} from '../../../../data';
import { I18NTable, translate } from '../../../../i18n';
import {
  DoneButton,
  HeaderImageButton,
  OrbletAnchor,
  OrbletLocation,
  OverflowButton,
  PlusIcon,
} from '../../../../kit';

interface Props {
  isEditMode: boolean;
  /** Opens what can be done with the list. */
  onPress(): void;
  stopEditMode(): void;
}
export function TagListNavigationButtons({ isEditMode, onPress, stopEditMode }: Props) {
  const push = useTransitionSafePush();
  const isBusiness = useIsBusinessUser();
  const { data: tags } = useSubscription(allTagsWithHierarchyQuery);
  // Tags that haven't arrived don't count as an empty list. In a business a tag needs a note to
  // count, so a single tag with refsCount 0 makes the list empty there, but not for others.
  const isEmpty = !!tags && !tags.some(({ refsCount }) => !isBusiness || refsCount > 0);
  useEffect(() => {
    // Nothing is left to edit.
    if (isEmpty) stopEditMode();
  }, [isEmpty, stopEditMode]);

  const options = translate(I18NTable.MainNavigation, 'tagOptionsAccessibilityLabel');
  return isEditMode ? (
    <DoneButton accessibilityLabel={options} onPress={stopEditMode} />
  ) : (
    <>
      <OrbletAnchor
        orbletLocation={OrbletLocation.TagsListCreateTag}
        onPressOutside={next}
        style={{ justifyContent: 'center' }}
      >
        <HeaderImageButton
          image={PlusIcon}
          accessibilityLabel={translate(I18NTable.Actions, 'newTagActionTitle')}
          disabled={isBusiness}
          onPress={() => push('TagEditingStack')}
        />
      </OrbletAnchor>
      <OverflowButton accessibilityLabel={options} onPress={onPress} />
    </>
  );
}
