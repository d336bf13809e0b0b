/*
 * Shows the first notes that the query for the whole space returns as cards in a strip that
 * scrolls sideways, and no strip when there are none. The query yields the notes, and each card
 * then subscribes to its own details, notebook and last editor. In a split view a second
 * component, which draws nothing, keeps the note beside the list in step with the space through
 * the route's params and a ref owned by the screen.
 */
import { type RefObject, useContext, useEffect } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { createLogger } from '../../../../core/logger';
import { useIsFocused } from '../../../app/navigation/controller';
import { SplitViewContext } from '../../../app/split/SplitView';
import {
  featuresEnabled,
  NoteListPreviewEnabledElements,
  type NoteListResult,
  noteNotebookLabelQuery,
  noteRowQuery,
  notesInWorkspace,
  useSubscription,
  useToday,
} from '../../../data';
import { space, useFontScale, useNavigation } from '../../../kit';
import { noteRowCardHeight, scaledHeight } from '../../../notes/heights';
import { NoteCard } from '../../../notes/NoteCard';
import { presentationOf } from '../../../notes/presentation';
import { NoteListRowDateType } from '../../../notes/rowOptions';
import { lastEditorQuery } from './documents';
import { SectionTitle, text } from './SectionTitle';

const logger = createLogger('ui');
const mostCards = 15;
const cardWidth = 240;

/** The first element for each distinct value, in order. */
export function removeDuplicates<T, K extends keyof T>(list: readonly T[], key: K): T[] {
  // Set.add returns the set, which is truthy, so an unseen value is recorded and kept in one
  // expression. For a, b, a the third element finds its value in the set and is dropped.
  const seen = new Set<T[K]>();
  return list.filter((element) => !seen.has(element[key]) && seen.add(element[key]));
}

interface CardProps {
  note: NoteListResult;
  isSelected: boolean;
  onPress(): void;
}
function SpaceNoteCard({ note: item, isSelected, onPress }: CardProps) {
  const { id } = item;
  // The element from the list is there at once, while these details arrive later; presentationOf
  // is given both, so the card can be drawn before they do.
  const { data: note } = useSubscription(noteRowQuery, {
    id,
    isTasksFeatureEnabled: featuresEnabled.tasks,
  });
  const { data: notebook } = useSubscription(noteNotebookLabelQuery, { id });
  const { data: photo } = useSubscription(lastEditorQuery, { id });
  useToday();
  const { Default } = NoteListPreviewEnabledElements;
  return (
    <NoteCard
      {...presentationOf(item, note, Default, NoteListRowDateType.DateUpdated)}
      version={`${note?.updated}`}
      width={cardWidth}
      notebookLabel={typeof notebook === 'string' ? notebook : undefined}
      profilePhoto={photo || undefined}
      isSelected={isSelected}
      onPress={onPress}
    />
  );
}

interface FirstNoteProps {
  spaceId: string;
  /** The space that the screen has shown last. This component begins anew with each space. */
  lastSpace: RefObject<string>;
  /**
   * Undefined while the notes load and when the space has none; no note is shown then.
   */
  first?: string;
  onShow(noteID: string): void;
}
/** On wide windows a space opens with its newest note beside it, unless one is there or is being written. */
function FirstNoteBeside({ spaceId, lastSpace, first, onShow }: FirstNoteProps) {
  const navigation = useNavigation<'Space'>();
  const isFocused = useIsFocused();
  const isTaken = Boolean(navigation.getParam('noteID') || navigation.getParam('newNoteParams'));
  // biome-ignore lint/correctness/useExhaustiveDependencies: the functions are new each time
  useEffect(() => {
    // Without focus the ref stays as it is too. A change of space that happens meanwhile is thus
    // still noticed when focus returns and the effect runs again.
    if (!isFocused) return;
    // Going from harbour to yard with a note open takes two runs. In the first the ref still says
    // harbour, so the params are cleared. That makes isTaken false, the effect runs again with the
    // ref at yard, and yard's first note is shown. On a first opening the ref already equals the
    // id, so a note that came with the route stays.
    const isAnother = lastSpace.current !== spaceId;
    lastSpace.current = spaceId;
    if (isTaken && isAnother) navigation.setParams({ noteID: undefined, newNoteParams: undefined });
    else if (!isTaken && first) onShow(first);
  }, [isFocused, spaceId, first, isTaken]);
  return null;
}

interface Props {
  spaceId: string;
  lastSpace: RefObject<string>;
  onOpen(noteID: string): void;
  /** Shows a note without a press. */
  onShow(noteID: string): void;
}
/** The notes of the space and of its notebooks that changed last. */
export function WhatsNew({ spaceId, lastSpace, onOpen, onShow }: Props) {
  const { data: notes, error } = useSubscription(notesInWorkspace, { spaceId });
  const navigation = useNavigation<'Space'>();
  const { isSplitMounted } = useContext(SplitViewContext);
  const height = scaledHeight(noteRowCardHeight(true), useFontScale());
  useEffect(() => {
    if (error) logger.error('Error loading notes in space: ', error);
  }, [error]);
  // Cut first, then rid of duplicates: fifteen entries with two repeated ids give thirteen cards.
  // The ids must be distinct because they serve as React keys below.
  const cards = removeDuplicates((notes ?? []).slice(0, mostCards), 'id');
  // Made before the check for cards and returned even without any, since a note left from the
  // former space must also go when the new one is empty.
  const beside = isSplitMounted && (
    <FirstNoteBeside {...{ spaceId, lastSpace, onShow }} first={cards[0]?.id} />
  );
  if (!cards.length) return beside;
  const selected = isSplitMounted ? navigation.getParam('noteID') : undefined;
  return (
    <>
      {beside}
      <SectionTitle title={text('whatsNewSpaceSectionHeader')} />
      <ScrollView
        key={spaceId}
        horizontal
        showsHorizontalScrollIndicator={false}
        contentContainerStyle={styles.cards}
      >
        {cards.map((note) => (
          <View key={note.id} style={{ width: cardWidth, height }}>
            <SpaceNoteCard note={note} isSelected={note.id === selected} onPress={() => onOpen(note.id)} />
          </View>
        ))}
      </ScrollView>
    </>
  );
}

const styles = StyleSheet.create({
  cards: { gap: space.sm, paddingHorizontal: space.lg, paddingTop: space.xs },
});
