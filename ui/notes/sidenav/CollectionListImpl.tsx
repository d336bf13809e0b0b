/*
 * Builds the drawer's content as one flat, virtual list. Subscriptions and the expansion state
 * give the sections, itemsOf flattens these into headers, rows, creation rows and gaps, and
 * renderItem draws each by its kind. The expansion state runs through all of it: it goes into the
 * subscriptions, decides which sections show rows, and is changed by the arrows. Every way out of
 * the drawer goes through leave, which closes it first.
 */
import { useContext, useEffect, useMemo, useRef } from 'react';
import { View } from 'react-native';
import { useNavigator } from '../../app/navigation/controller';
import { useCloseDrawer, useShowNoteList } from '../../app/shell/accessors';
import { NotificationsContext } from '../../app/shell/later';
import type { RouteName, RouteParams } from '../../base/navigation';
import { useIsBusinessUser, useWorkchatEnabled } from '../../data';
import { I18NTable, translate } from '../../i18n';
import {
  ModalPresenterContext,
  PlusIcon,
  SyncStateContext,
  space,
  usePlaceRowHeight,
  useSafeAreaInsets,
  useTheme,
  VirtualList,
  type VirtualListHandle,
} from '../../kit';
import { useRemindersBadge } from '../../onboarding/existingUsers/existingUser';
import { useIsGamificationOBEEligible } from '../../onboarding/firstRun/eligibility';
import { CollectionListSectionHeader } from './CollectionListHeader';
import { CollectionListFooter, CollectionListRow } from './collectionListRows';
import { useExpansion } from './expansion';
import { idFromCollectionListKey } from './keys';
import { ProfileHeader, SyncProgressIndicator } from './ProfileHeader';
import { placeOfRow, placeOfSection, usePlace } from './place';
import type { CollectionListEntry } from './rows';
import { SyncingNotesModal } from './SyncingNotesModal';
import {
  buildCollectionListSections,
  type CollectionListSection,
  CollectionListSectionKeys,
} from './sections';
import {
  useNotebooksSubscription,
  useShortcutsSubscription,
  useSpacesSubscription,
  useTagsSubscription,
} from './sources';
import { useOpenEntry } from './useOpenEntry';
import { WindowOverlayProvider } from './WindowOverlay';

const Keys = CollectionListSectionKeys;

/**
 * Only a row carries an entry, so kind has to be checked before entry is read. The key identifies
 * the item in the list and must be unique there.
 */
type Item = { key: string; section: CollectionListSection } & (
  | { kind: 'header' | 'creation' | 'space' }
  | { kind: 'row'; entry: CollectionListEntry; isLast: boolean }
);
/**
 * An open section with the key K, entries a and b and createsInstance gives the keys “K”, “K a”,
 * “K b”, “new K” and “after K”. Closed, it gives only “K” and “after K”. The section's key is part
 * of each row's key because the same entry can stand in two sections, such as a notebook that is
 * also a shortcut.
 */
const itemsOf = (
  sections: readonly CollectionListSection[],
  isOpen: (section: CollectionListSection) => boolean,
): Item[] =>
  sections.flatMap((section): Item[] => {
    const { key, data, createsInstance } = section;
    // A closed section keeps its data, but none of it reaches the list. When a creation row
    // follows, no entry counts as the last, so the divider above that row stays.
    const rows = isOpen(section) ? data : [];
    return [
      { kind: 'header', key, section },
      ...rows.map((entry, i) => ({
        kind: 'row' as const,
        key: `${key} ${entry.id}`,
        section,
        entry,
        isLast: i === rows.length - 1 && !createsInstance,
      })),
      ...(isOpen(section) && createsInstance
        ? [{ kind: 'creation' as const, key: `new ${key}`, section }]
        : []),
      { kind: 'space', key: `after ${key}`, section },
    ];
  });

/**
 * Gathers all that the sections depend on. What is open goes into the subscriptions, so the rows
 * they return can follow it. The result stays the same object until one of the nine inputs
 * changes, which spares the list from being flattened again at each render.
 */
function useSections(expansion: ReturnType<typeof useExpansion>): CollectionListSection[] {
  const isBusiness = useIsBusinessUser();
  const isWorkChatOn = useWorkchatEnabled();
  const hasGoals = useIsGamificationOBEEligible();
  const { dueRemindersCount, unReadThreadCount } = useContext(NotificationsContext);
  const { rows: shortcuts } = useShortcutsSubscription(expansion.shortcutStacks);
  const notebooks = useNotebooksSubscription(expansion.notebookStacks);
  const tags = useTagsSubscription(expansion.tags);
  const spaces = useSpacesSubscription(isBusiness);
  return useMemo(
    () =>
      buildCollectionListSections({
        rows: {
          [Keys.Shortcuts]: shortcuts,
          [Keys.Notebooks]: notebooks,
          [Keys.Tags]: tags,
          [Keys.Spaces]: spaces,
        },
        badges: { [Keys.AllNotes]: dueRemindersCount, [Keys.Chats]: unReadThreadCount },
        isBusiness,
        isWorkChatOn,
        hasGoals,
      }),
    [
      shortcuts,
      notebooks,
      tags,
      spaces,
      dueRemindersCount,
      unReadThreadCount,
      isBusiness,
      isWorkChatOn,
      hasGoals,
    ],
  );
}

/** The account's collections: each section leads to its screen and opens to what it holds. */
export function CollectionListImpl({ isDrawerVisible }: { isDrawerVisible: boolean }) {
  const { root } = useNavigator();
  const { collectionList: colors } = useTheme();
  const { top, bottom } = useSafeAreaInsets();
  const { shouldShowLimitedSyncUI } = useContext(SyncStateContext);
  const { presentComponentAsModal } = useContext(ModalPresenterContext);
  const isBusiness = useIsBusinessUser();
  const closeDrawer = useCloseDrawer();
  const showNoteList = useShowNoteList();
  // The two openers differ only in the text they give for a stack, which tells a shortcut from an
  // entry of the notebook list.
  const openFromShortcuts = useOpenEntry({
    notebook: 'main-nav>notebook-list>notebook',
    stack: 'main-nav>shortcut-list>stack',
  });
  const openEntry = useOpenEntry({
    notebook: 'main-nav>notebook-list>notebook',
    stack: 'main-nav>notebook-list>stack',
  });
  const { isVisible: areRemindersNew, markBadgeAsClicked } = useRemindersBadge();
  const expansion = useExpansion();
  const sections = useSections(expansion);
  const place = usePlace(sections);
  // A section is open only if it is expandable and its stored value is exactly 1; a missing value
  // means closed.
  const items = useMemo(
    () => itemsOf(sections, ({ key, expandable }) => expandable && expansion.sections[key] === 1),
    [sections, expansion.sections],
  );
  const list = useRef<VirtualListHandle>(null);
  // Runs when the drawer has closed, so the jump happens out of sight. The list may not exist yet,
  // hence the optional call.
  useEffect(() => {
    // Each opening begins at the top.
    if (!isDrawerVisible) list.current?.scrollToOffset(0, false);
  }, [isDrawerVisible]);
  const rowHeight = usePlaceRowHeight();
  const gap = isBusiness ? space.lg : space.md;

  /** Closes the drawer first, so that going back leads to the previous screen. */
  const leave = (open: () => void) => () => {
    closeDrawer();
    open();
  };
  // Gives back a handler and does nothing until it is pressed, so it can be called while
  // rendering. The cast is needed because the route is known here only as some RouteName, which
  // can't be matched with its own params.
  const goTo = (route: RouteName, params?: RouteParams) =>
    leave(() => (root.navigate as (name: string, params?: RouteParams) => void)(route, params));

  const renderRow = (
    entry: CollectionListEntry,
    { key: sectionKey }: CollectionListSection,
    isLast: boolean,
  ) => {
    // Two ids are in use: stacks are expanded by the full entry.id, while tags, the current place
    // and opening use the id taken out of it.
    const id = idFromCollectionListKey(entry.id);
    const isShortcut = sectionKey === Keys.Shortcuts;
    // Shortcuts and notebooks keep separate states, so a stack opened in one section stays as it
    // was in the other.
    const stacks = isShortcut ? expansion.shortcutStacks : expansion.notebookStacks;
    const toggleStack = isShortcut ? expansion.toggleShortcutStack : expansion.toggleNotebookStack;
    const isTag = entry.type === 'Tag';
    // Children are counted only while the drawer is visible. The options are known only at the
    // press, so leave is called inside the handler and its result is run at once.
    return (
      <CollectionListRow
        isSmall
        entry={entry}
        subscribeToChildrenCount={isDrawerVisible}
        isCurrent={place === placeOfRow(entry.type, id)}
        divider={isLast ? 'none' : 'label'}
        isExpanded={isTag ? expansion.tags.has(id) : stacks[entry.id] === 1}
        onPress={(options) =>
          leave(() => (isShortcut ? openFromShortcuts : openEntry)(entry.type, id, options))()
        }
        onPressExpand={() => (isTag ? expansion.toggleTag(id) : toggleStack(entry.id))}
      />
    );
  };
  const renderItem = (item: Item) => {
    const { section } = item;
    const { key, route, query, creation } = section;
    switch (item.kind) {
      case 'row':
        return renderRow(item.entry, section, item.isLast);
      case 'creation':
        // itemsOf makes this item only for a section with createsInstance, so such a section must
        // define creation as well.
        return (
          <CollectionListFooter
            Icon={PlusIcon}
            title={translate(I18NTable.Collections, creation!.title)}
            onPress={goTo(creation!.route)}
          />
        );
      case 'header': {
        // Reminders belong to the section of the notes.
        const isNew = areRemindersNew && key === Keys.AllNotes;
        // A section with a query shows the note list with it; any other goes to its route. Both
        // are already wrapped in leave.
        const open = query ? leave(() => showNoteList(query)) : goTo(route);
        return (
          <CollectionListSectionHeader
            section={section}
            isNewBadgeVisible={isNew}
            isCurrent={place === placeOfSection(section)}
            isExpanded={expansion.sections[key] === 1}
            onExpand={() => expansion.toggleSection(key)}
            onPress={() => {
              // Counts without the badge, too: that is gone once the welcome was seen, but the last hint ends with this press.
              if (key === Keys.AllNotes) markBadgeAsClicked();
              open();
            }}
          />
        );
      }
      // A gap draws nothing; its height comes from rowHeight below.
      default:
        return null;
    }
  };
  // The profile and the sync progress stand outside the list and don't scroll with it. All items
  // have the height of a row except the gaps, which are wider for business users. The bottom inset
  // is padding inside the list, so the last item can be scrolled clear of it.
  return (
    <WindowOverlayProvider>
      <View style={{ flex: 1, paddingTop: top, backgroundColor: colors.backgroundColor }}>
        <ProfileHeader
          onPressProfile={goTo('AccountSettingsStack', { eventLabel: 'main-nav>avatar' })}
          onPressSettings={goTo('Settings')}
        />
        {shouldShowLimitedSyncUI && (
          <SyncProgressIndicator onPress={() => presentComponentAsModal(SyncingNotesModal)} />
        )}
        <VirtualList
          ref={list}
          data={items}
          keyOf={({ key }) => key}
          rowHeight={({ kind }) => (kind === 'space' ? gap : rowHeight)}
          renderItem={renderItem}
          contentContainerStyle={{ paddingBottom: bottom + space.sm }}
        />
      </View>
    </WindowOverlayProvider>
  );
}
