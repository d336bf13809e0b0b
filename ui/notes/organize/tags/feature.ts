import { defineFeature } from '../../../app/shell/defineFeature';

interface NoteParams {
  noteID?: string;
}
interface NameParams extends NoteParams {
  /** The tag to rename; a new one without it. */
  tagID?: string;
  /** Picks the new tag for the note whose tags are being chosen. */
  addAndSelectTagToNote?: (id: string, label: string) => void;
  /** Ends the edit mode of the list that asked for the renaming. */
  stopEditMode?: () => void;
}
declare module '../../../base/navigation' {
  interface Routes {
    TagList: { isSearchBarFocus?: boolean };
    TagSelection: NoteParams;
    TagSelectionStack: NoteParams;
    TagEditingStack: NameParams;
    TagMoveStack: { tagID?: string };
  }
}

const getTagSelection = () => import('./picker/TagSelection').then((file) => file.TagSelection);

export default defineFeature({
  routes: {
    TagList: {
      level: 'main',
      path: 'tags',
      getScreen: () => import('./list/TagList').then((file) => file.TagList),
    },
    TagSelection: { level: 'main', path: 'tagSelection', getScreen: getTagSelection },
    TagSelectionStack: { level: 'card', transition: 'none', getScreen: getTagSelection },
    TagMoveStack: {
      level: 'card',
      getScreen: () => import('./move/TagMove').then((file) => file.TagMove),
    },
    TagEditingStack: {
      level: 'card',
      getScreen: () => import('./naming/TagCreation').then((file) => file.TagCreation),
    },
  },
});
