import { textsOf } from '../../../i18n';
import { EmptyStateContainer, EmptyStateContent, useTheme } from '../../../kit';

const text = textsOf('Tags');

/** In place of a list of tags when there is none to show; `isInList` where the list's head stays. */
export function EmptyTagList({ isInList = false }) {
  const Frame = isInList ? EmptyStateContent : EmptyStateContainer;
  return (
    <Frame
      image={useTheme().emptyStateAssets.emptyTagsSrc()}
      imageAccessibilityLabel={text('emptyTagsAccessibilityLabel')}
      mainText={text('emptyTagsDescriptionMain')}
      secondaryText={text('emptyTagsDescriptionSub')}
    />
  );
}
