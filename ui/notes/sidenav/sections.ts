/*
 * Holds the fixed table of sections and turns it into the list that the side navigation shows.
 * `buildCollectionListSections` drops the sections that don't apply to this account, then joins
 * each remaining one with its rows and badge, both looked up by section key. It reads no state
 * apart from the feature switches, so the caller must call it again with new input whenever rows
 * or badges change.
 */
import type { RouteName } from '../../base/navigation';
import { featuresEnabled, NoteListQuery } from '../../data';
import type { TextKey } from '../../i18n';
import {
  ChatIcon,
  HistoryIcon,
  HomeIcon,
  type IconComponent,
  NotebookIcon,
  NoteIcon,
  OrbletLocation,
  PeopleIcon,
  ShortcutIcon,
  SpaceIcon,
  TagIcon,
  TasksIcon,
  TooltipLocation,
  TrashIcon,
} from '../../kit';
import type { CollectionListEntry } from './rows';

export const CollectionListSectionKeys = {
  Home: 'home',
  AllNotes: 'all_notes',
  Chats: 'chats',
  Notebooks: 'notebooks',
  Trash: 'trash',
  Shortcuts: 'shortcuts',
  Spaces: 'spaces',
  SharedWithMe: 'shared_with_me',
  Reminders: 'reminders',
  Tags: 'tags',
  Tasks: 'tasks',
  Activity: 'activity',
} as const;
/**
 * Derived from the object above, so a new key there widens this type by itself.
 */
export type CollectionListSectionKey =
  (typeof CollectionListSectionKeys)[keyof typeof CollectionListSectionKeys];
const Keys = CollectionListSectionKeys;

/**
 * The part of a section that is the same for everyone. What depends on the account is added in
 * `CollectionListSection`.
 */
interface SectionDefinition {
  key: CollectionListSectionKey;
  title: TextKey<'Collections'>;
  icon: IconComponent;
  /** A hint may point at it. */
  tooltip?: TooltipLocation;
  orblet?: OrbletLocation;
  /**
   * Doesn't identify a section by itself: all notes and the trash both open `NoteList` and differ
   * only in `query`.
   */
  route: RouteName;
  /** The list of notes that it opens there. */
  query?: NoteListQuery;
  /** Says that it is still being tried out. */
  marker?: TextKey<'Collections'>;
  /** The last row makes a new one. */
  creation?: {
    title: TextKey<'Collections'>;
    route: 'NotebookEditingStack' | 'TagEditingStack' | 'SpaceEditingStack';
  };
}
/**
 * The order here is the order on the screen, since filtering and mapping both keep it.
 */
const definitions: readonly SectionDefinition[] = [
  { key: Keys.Home, title: 'home', icon: HomeIcon, route: 'Home' },
  {
    key: Keys.Shortcuts,
    title: 'shortcuts',
    icon: ShortcutIcon,
    tooltip: TooltipLocation.NavShortcuts,
    orblet: OrbletLocation.NavShortcuts,
    route: 'Shortcuts',
  },
  {
    key: Keys.AllNotes,
    title: 'allNotes',
    icon: NoteIcon,
    tooltip: TooltipLocation.NavAllNotes,
    route: 'NoteList',
    query: NoteListQuery.allNotesQuery(),
  },
  {
    key: Keys.Tasks,
    title: 'tasks',
    icon: TasksIcon,
    marker: 'betaMarker',
    tooltip: TooltipLocation.NavTasks,
    route: 'TasksKingdom',
  },
  {
    key: Keys.Notebooks,
    title: 'notebooks',
    icon: NotebookIcon,
    tooltip: TooltipLocation.NavNotebooks,
    orblet: OrbletLocation.NavNotebooks,
    route: 'NotebookList',
    creation: { title: 'newNotebookFooterTitle', route: 'NotebookEditingStack' },
  },
  {
    key: Keys.Tags,
    title: 'tags',
    icon: TagIcon,
    tooltip: TooltipLocation.NavTags,
    route: 'TagList',
    creation: { title: 'newTagFooterTitle', route: 'TagEditingStack' },
  },
  {
    key: Keys.SharedWithMe,
    title: 'sharedWithMe',
    icon: PeopleIcon,
    tooltip: TooltipLocation.NavShared,
    route: 'SharedWithMeList',
  },
  {
    key: Keys.Spaces,
    title: 'spaces',
    icon: SpaceIcon,
    tooltip: TooltipLocation.NavSpaces,
    route: 'SpaceList',
    creation: { title: 'newSpaceFooterTitle', route: 'SpaceEditingStack' },
  },
  {
    key: Keys.Chats,
    title: 'chats',
    icon: ChatIcon,
    tooltip: TooltipLocation.NavWorkChat,
    route: 'WorkChatList',
  },
  {
    key: Keys.Trash,
    title: 'trash',
    icon: TrashIcon,
    tooltip: TooltipLocation.NavTrash,
    route: 'NoteList',
    query: NoteListQuery.notesInTrashQuery(),
  },
  {
    key: Keys.Activity,
    title: 'myActivity',
    icon: HistoryIcon,
    route: 'UserActivityStack',
  },
];

export interface CollectionListSection extends SectionDefinition {
  data: readonly CollectionListEntry[];
  /**
   * True if there are rows to show or a creation row to offer.
   */
  expandable: boolean;
  /**
   * Decides whether the creation row is offered. `creation` alone doesn't tell, as it stays set on
   * the tags of a business.
   */
  createsInstance: boolean;
  badgeCount: number;
}
interface SectionsInput {
  /**
   * A section without an entry here counts as having no rows, and one missing from `badges` as
   * having a count of 0.
   */
  rows: Partial<Record<CollectionListSectionKey, readonly CollectionListEntry[]>>;
  badges: Partial<Record<CollectionListSectionKey, number>>;
  isBusiness: boolean;
  isWorkChatOn: boolean;
  /** Only people with a goal have levels. Others wouldn't know what they are. */
  hasGoals: boolean;
}
export function buildCollectionListSections({
  rows,
  badges,
  isBusiness,
  isWorkChatOn,
  hasGoals,
}: SectionsInput): CollectionListSection[] {
  // Lists only sections that depend on something. Any other key is undefined here and passes the
  // filter, which hides a section only on an explicit false.
  const isShown: Partial<Record<CollectionListSectionKey, boolean>> = {
    [Keys.Home]: featuresEnabled.home,
    [Keys.Tasks]: featuresEnabled.tasks,
    [Keys.Spaces]: isBusiness,
    [Keys.Chats]: isWorkChatOn,
    [Keys.Activity]: hasGoals,
  };
  return definitions
    .filter(({ key }) => isShown[key] !== false)
    .map((section) => {
      const data = rows[section.key] ?? [];
      // In a business, tags are created elsewhere.
      const createsInstance = section.creation !== undefined && !(isBusiness && section.key === Keys.Tags);
      // For a business, tags with no rows give `createsInstance` false and `expandable` false.
      // With three rows the section can be opened, but ends without a creation row. Notebooks can
      // be opened even when there are none, because the creation row is there.
      return {
        ...section,
        data,
        createsInstance,
        expandable: data.length > 0 || createsInstance,
        badgeCount: badges[section.key] ?? 0,
      };
    });
}
