import { defineFeature } from '../../../app/shell/defineFeature';
import { I18NTable, translate } from '../../../i18n';
import { TagIcon } from '../../../kit';

declare module '../../../base/navigation' {
  interface Routes {
    TagList: { isSearchBarFocus?: boolean };
  }
}

export default defineFeature({
  routes: {
    TagList: {
      level: 'main',
      path: 'tags',
      getScreen: () => import('./TagListScreen').then((file) => file.TagListScreen),
    },
  },
  drawer: [
    {
      order: 40,
      route: 'TagList',
      icon: TagIcon,
      title: () => translate(I18NTable.Collections, 'tags'),
    },
  ],
});
