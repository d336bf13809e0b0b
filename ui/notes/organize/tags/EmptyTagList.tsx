import { textsOf } from '../../../i18n';
import { EmptyStateContainer, useTheme } from '../../../kit';

const text = textsOf('Tags');

/** In place of a list of tags when there is none to show. */
export const EmptyTagList = () => (
  <EmptyStateContainer
    image={useTheme().emptyStateAssets.emptyTagsSrc()}
    imageAccessibilityLabel={text('emptyTagsAccessibilityLabel')}
    mainText={text('emptyTagsDescriptionMain')}
    secondaryText={text('emptyTagsDescriptionSub')}
  />
);
