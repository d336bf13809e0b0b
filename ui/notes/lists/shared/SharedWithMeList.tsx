/*
 * Draws what others share with the user as one flat list in which headings and rows alternate, and
 * lets the user open things, accept offers and change the sorting. Sections come from
 * `useSharedWithMeSections`, are flattened by `linesOf` and drawn line by line. Accepting an offer
 * stores the new id in `added` under the offer's key; this hides the Add button and makes a note
 * open before the download has replaced the offer. Whenever the sections change, entries whose
 * offers have gone are dropped.
 */
import { useEffect, useMemo, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { verifyEmail } from '../../../account/verifyEmail';
import type { Screen } from '../../../app/navigation/routes';
import { useShowNoteEditor, useShowNoteList } from '../../../app/shell/accessors';
import { useBar } from '../../../app/shell/useBar';
import {
  NoteListQuery,
  NoteListViewNotebookEventEntryPoint,
  useIsLate,
  userEmailAndLastConfirmedEmailTime,
  useSubscription,
  useUserPreferences,
} from '../../../data';
import { I18NTable, textsOf, translate } from '../../../i18n';
import {
  ActivityIndicatorOverlayBox,
  BasicButton,
  corners,
  EmptyStateContent,
  FilterProfileImage,
  ListSectionHeader,
  OverflowButton,
  SortIcon,
  space,
  useFontScale,
  useNavigation,
  useTheme,
} from '../../../kit';
import { getSortObject, SortOptionPicker } from '../../options';
import { TitledList } from '../../TitledList';
import { recordNotebookViewEvent } from '../viewEvent';
import { acceptInvitation } from './acceptInvitation';
import { SharedWithMeRow, useSharedRowHeight } from './SharedWithMeRow';
import { isInvitation, kindOf, labelOf, type SharedItem, type SharedSection } from './sections';
import { useSharedWithMeSections } from './useSharedWithMeSections';

const text = textsOf('SharedWithMe');
/**
 * Grows with large type but never shrinks: a font scale of 1.5 gives 60, and 0.8 still gives 40.
 */
const SECTION_HEIGHT = 40;
const PICKER_HEIGHT = 150;
/**
 * A function, so the translation is looked up at each drawing and not once when the module loads.
 */
const title = () => translate(I18NTable.Collections, 'sharedWithMe');

/**
 * Returns the handler for a pressed row. An added note goes first, because its item is still an
 * invitation and would otherwise be turned away by the next check. `addedNote` needs no check of
 * its kind: the row of an added notebook stays an offer and can't be pressed.
 */
function useOpenSharedItem() {
  const showNoteList = useShowNoteList();
  const showNoteEditor = useShowNoteEditor();
  return (item: SharedItem, addedNote?: string) => {
    if (addedNote) return void showNoteEditor(addedNote);
    if (isInvitation(item)) return;
    // What opens is the shared thing itself, so its id is taken and not that of the membership.
    const { id } = item.parent;
    const kind = kindOf(item);
    // Any other kind, such as "workspace", opens nothing.
    if (kind === 'notebook') {
      showNoteList(NoteListQuery.notesInNotebookQuery(id));
      recordNotebookViewEvent(NoteListViewNotebookEventEntryPoint.SharedWithMe, id);
    } else if (kind === 'note') void showNoteEditor(id);
  };
}

/** Opens by what the list is sorted. */
function useShowSorting() {
  const { navigate } = useNavigation<'SharedWithMeList'>();
  const userPrefs = useUserPreferences();
  return () => {
    const { sortKey, rowTitles } = getSortObject('sharedWithMeList');
    const row = {
      key: 'sortByAction',
      title: translate(I18NTable.Actions, 'sortByActionTitle'),
      image: SortIcon,
      // Given as a function, so the stored number is turned into a title when the sheet asks for
      // it.
      selectedOption: () => rowTitles(userPrefs.numberFor(sortKey)),
      renderExpandedArea: () => <SortOptionPicker screenName="sharedWithMeList" />,
      expandedAreaHeight: () => PICKER_HEIGHT,
    };
    navigate('ActionSheet', { sections: [{ key: 'main-options', title: null, data: [row] }] });
  };
}

/**
 * With `hasPhoto` the sections are grouped by person, so the first item can stand for all of them.
 * If it has no sharer, the title appears without a photo.
 */
function SectionHead({ section, hasPhoto }: { section: SharedSection; hasPhoto: boolean }) {
  const { backgroundColor } = useTheme().list;
  const sharer = hasPhoto ? section.data[0]?.sharer : null;
  return (
    <View style={[styles.section, { backgroundColor }]}>
      {sharer && <FilterProfileImage id={sharer.id} style={styles.photo} />}
      <View style={{ flex: 1 }}>
        <ListSectionHeader title={section.title} style={hasPhoto && styles.person} />
      </View>
    </View>
  );
}

/** The date is part of the key, since the same thing may be offered again after an offer was withdrawn. */
const offerOf = ({ id, created }: SharedItem): string => `${id} ${created}`;

/**
 * A line without `item` is the heading of its section; the list tells the two apart by this alone.
 */
type Line = { section: SharedSection; item?: SharedItem; isLast?: boolean };
/**
 * A section with two items becomes three lines: the heading, the first item with `isLast` false
 * and the second with `isLast` true. The last one gets no divider.
 */
const linesOf = (sections: readonly SharedSection[]): Line[] =>
  sections.flatMap((section) => [
    { section },
    ...section.data.map((item, i) => ({ section, item, isLast: i + 1 === section.data.length })),
  ]);

/**
 * While the user's data is still missing, `isUnconfirmed` is falsy and spreading it adds nothing,
 * so the button doesn't appear before it is known to be needed.
 */
function EmptySharedWithMeList() {
  const { emptyStateAssets } = useTheme();
  const { data: user } = useSubscription(userEmailAndLastConfirmedEmailTime);
  // What others share with an e-mail address appears only once that address is confirmed.
  const isUnconfirmed = user && !user.Attributes.emailAddressLastConfirmed;
  return (
    <EmptyStateContent
      {...(isUnconfirmed && {
        buttonView: (
          <View style={{ marginTop: space.lg }}>
            <BasicButton onPress={() => void verifyEmail(user.email ?? '')}>
              {translate(I18NTable.WorkChat, 'verifyEmailDialogConfirmButton')}
            </BasicButton>
          </View>
        ),
      })}
      image={emptyStateAssets.emptySharedSrc()}
      imageAccessibilityLabel={text('emptySharedWithMeAccessibilityLabel')}
      mainText={text('emptySharedWithMeDescriptionMain')}
      secondaryText={text('emptySharedWithMeDescriptionSub')}
    />
  );
}

/** What others share with the user, and what they have offered. */
export const SharedWithMeList: Screen = () => {
  const { spinnerColor } = useTheme();
  const rowHeight = useSharedRowHeight();
  // Scaled here because the list asks for the height of each line; heading and row fill whatever
  // height they are given.
  const sectionHeight = SECTION_HEIGHT * Math.max(1, useFontScale());
  const { sectionData, loading, hasFailed, isSelectedSharedBy } = useSharedWithMeSections();
  const [isAccepting, setIsAccepting] = useState(false);
  /** The ids of things that were added here but aren't on the device yet, by the keys of their offers. */
  const [added, setAdded] = useState<Readonly<Record<string, string>>>({});
  // A null id means that nothing was added, and the offer keeps its button so it can be tried
  // again. The update builds on `before`, so two acceptances that overlap don't overwrite each
  // other.
  const accept = async (item: SharedItem) => {
    const id = await acceptInvitation(item, setIsAccepting);
    if (id) setAdded((before) => ({ ...before, [offerOf(item)]: id }));
  };
  useEffect(() => {
    // The keys of the offers still listed. Memberships are left out: once a download brings the
    // thing itself, the note of its acceptance has done its work.
    const open = new Set(sectionData.flatMap(({ data }) => data.filter(isInvitation).map(offerOf)));
    // Forgets offers that have gone: if one is made again, it must look like any other.
    setAdded((before) => {
      // Returning the same object when nothing was dropped spares a needless redraw.
      const left = Object.entries(before).filter(([offer]) => open.has(offer));
      return left.length === Object.keys(before).length ? before : Object.fromEntries(left);
    });
  }, [sectionData]);
  const isLate = useIsLate();
  const open = useOpenSharedItem();
  const showSorting = useShowSorting();
  useBar({
    title: title(),
    hasLargeTitle: true,
    buttons: (
      <OverflowButton
        accessibilityLabel={translate(I18NTable.MainNavigation, 'sharedWithMeOptionsAccessibilityLabel')}
        onPress={showSorting}
      />
    ),
  });
  // Sticky positions are indices into this array, so they must be worked out from the same lines
  // that are drawn. With sections of two and one items they are 0 and 3.
  const lines = useMemo(() => linesOf(sectionData), [sectionData]);
  // While loading, `empty` is null, so nobody is told that nothing is shared before that is known.
  // The spinner waits for `isLate` as well.
  return (
    <View style={{ flex: 1 }}>
      <ActivityIndicatorOverlayBox visible={isAccepting} text={text('acceptInvitationLoadingMessage')} />
      <TitledList
        title={title()}
        hasFailed={hasFailed}
        data={lines}
        keyOf={({ section, item }) => item?.id ?? section.title}
        rowHeight={({ item }) => (item ? rowHeight : sectionHeight)}
        stickyIndices={lines.flatMap(({ item }, i) => (item ? [] : i))}
        renderItem={({ section, item, isLast }) =>
          item ? (
            <SharedWithMeRow
              {...(!isInvitation(item) && { id: item.parent.id })}
              shareDate={item.created}
              sharedBy={item.sharer}
              label={labelOf(item)}
              type={kindOf(item)}
              // Notes can be opened before they are on the device.
              isInvitation={isInvitation(item) && !(added[offerOf(item)] && kindOf(item) === 'note')}
              isSelectedSharedBy={isSelectedSharedBy}
              showDivider={!isLast}
              shouldUseDatelessTranslation={section.isDateless}
              onPressAdd={added[offerOf(item)] ? undefined : () => void accept(item)}
              onPressRow={() => open(item, added[offerOf(item)])}
            />
          ) : (
            <SectionHead section={section} hasPhoto={isSelectedSharedBy} />
          )
        }
        empty={loading ? null : <EmptySharedWithMeList />}
      />
      {loading && isLate && (
        <View style={[StyleSheet.absoluteFill, styles.waiting]}>
          <ActivityIndicator size="large" color={spinnerColor} />
        </View>
      )}
    </View>
  );
};

/**
 * `waiting` covers the whole list but lets touches through. The negative margin of `photo` draws
 * the title closer to the picture.
 */
const styles = StyleSheet.create({
  section: { height: '100%', flexDirection: 'row', alignItems: 'flex-end' },
  photo: {
    width: 20,
    height: 20,
    borderRadius: corners.round,
    marginStart: space.lg,
    marginEnd: -space.sm,
    marginBottom: space.xs,
  },
  /** Names stay as they are written. */
  person: { textTransform: 'none' },
  waiting: { justifyContent: 'center', alignItems: 'center', pointerEvents: 'none' },
});
