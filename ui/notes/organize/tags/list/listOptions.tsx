/*
 * Builds the section of the action sheet for the tag list: editing the tags and choosing their
 * order. Tags and service level are read once, before the sheet exists, so whether editing is
 * disabled doesn't change while it is open.
 */
import {
  allTagsWithHierarchyQuery,
  UserPreferenceKeys,
  type UserPreferences,
  userServiceLevelQuery,
} from '../../../../data';
import { UserServiceLevel } from '../../../../data/schemaEnums.generated';
import { textsOf } from '../../../../i18n';
import { type ActionSheetSection, EditIcon, SortIcon } from '../../../../kit';
import { sortOptionTitle, TagListSortOptionPicker } from './TagListSortOptionPicker';

const text = textsOf('Actions');

/** What can be done with the whole list. */
export async function tagListOptions(
  userPrefs: UserPreferences,
  startEditMode: () => void,
): Promise<readonly ActionSheetSection[]> {
  // Failures aren't caught here: if either query fails, the promise rejects and the caller gets no
  // sections.
  const [tags, serviceLevel] = await Promise.all([
    allTagsWithHierarchyQuery.execute(),
    userServiceLevelQuery.execute(),
  ]);
  const isBusiness = serviceLevel === UserServiceLevel.Business;
  // Same rule as `isEmpty` in TagListNavigationButtons; change them together, or edit mode could
  // be offered for a list that ends it at once.
  const hasTags = tags.some(({ refsCount }) => !isBusiness || refsCount > 0);
  return [
    {
      key: 'main-options',
      data: [
        {
          key: 'editTagAction',
          title: text('editTagsActionTitle'),
          image: EditIcon,
          isDisabled: !hasTags,
          onDismissAfterPress: startEditMode,
        },
        {
          key: 'sortTagByAction',
          title: text('sortByActionTitle'),
          image: SortIcon,
          // A function, so that each call reads the option stored by then.
          selectedOption: () => sortOptionTitle(userPrefs.numberFor(UserPreferenceKeys.TagListSortOption)),
          renderExpandedArea: () => <TagListSortOptionPicker userPrefs={userPrefs} />,
          expandedAreaHeight: () => TagListSortOptionPicker.height,
        },
      ],
    },
  ];
}
