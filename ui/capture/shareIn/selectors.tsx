/*
 * Draws the two full lists in which somebody picks the notebook or space and the tags for a shared
 * thing. Both selectors read their data once when they appear, keep the search text themselves,
 * and put their rows into the same Selector frame. The choice itself belongs to the parent: it
 * comes in as selected, and each press hands a new one back. What was searched for can also be
 * created from here, and is then chosen at once.
 */
import { type ReactNode, useEffect, useMemo, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { createLogger } from '../../../core/logger';
import { createNotebookMutation, failureText, IndexOrderType, includeCompare, tagsQuery } from '../../data';
import { textsOf } from '../../i18n';
import {
  BackIcon,
  CheckboxIcon,
  CheckIcon,
  EmptyCheckboxIcon,
  HalcyonText,
  HeaderImageButton,
  LockIcon,
  looks,
  NotebookIcon,
  SearchInput,
  SpaceIcon,
  StackIcon,
  showAlert,
  space,
  TitleLine,
  useIsTypeLarge,
  usePlaceRowHeight,
  useTheme,
  useWork,
  VirtualList,
} from '../../kit';
import { CreationRow } from '../../notes/organize/CreationRow';
import { cleanName } from '../../notes/organize/NameForm';
import { CreateButton, createMessage } from '../../notes/organize/tags/CreateButton';
import { createTag } from '../../notes/organize/tags/createTag';
import type { Tag } from './choice';
import { type Container, type PlaceRow, type Places, placeRows, readPlaces } from './places';

const logger = createLogger('share-in');
const text = textsOf('ShareExtension');
/**
 * Keyed by the kind of a PlaceRow, so a further kind needs an icon here as well.
 */
const icons = { notebook: NotebookIcon, space: SpaceIcon, stack: StackIcon };

/**
 * The title, the back button and the search field that both selectors share. The query stays with
 * the caller, because it also filters the rows and gives the name for a new notebook or tag.
 */
function Selector({
  title,
  placeholder,
  query,
  setQuery,
  onBack,
  children,
}: {
  title: string;
  placeholder: string;
  query: string;
  setQuery(query: string): void;
  onBack(): void;
  children: ReactNode;
}) {
  return (
    <>
      <View style={styles.title}>
        <HeaderImageButton
          image={BackIcon}
          accessibilityLabel={text('selectorBack')}
          onPress={onBack}
          style={styles.back}
        />
        <View style={styles.fill}>
          <TitleLine title={title} />
        </View>
      </View>
      <View style={styles.search}>
        <SearchInput
          searchRequest={query}
          placeholder={placeholder}
          showMagnifyingGlass
          onChangeText={setQuery}
          showCancelButton={query !== ''}
          onCancel={() => setQuery('')}
        />
      </View>
      {children}
    </>
  );
}
function Nothing({ children }: { children: string }) {
  const { shareExtension } = useTheme();
  return (
    <HalcyonText role="status" style={[styles.nothing, { color: shareExtension.placeHolderColor }]}>
      {children}
    </HalcyonText>
  );
}

/** Offers to create what was searched for, unless it exists. */
function Creation({ query, all, create, Row }: CreationProps) {
  // The cleaned name is what gets compared, shown and created, so the row offers just what would
  // be made. If nothing is left of the query, there is no offer.
  const name = cleanName(query);
  // The hook has to come before the early return below, since React needs the same hooks on each
  // render.
  const [press] = useWork(() => create(name));
  // The comparison ignores case and runs over all entries, not just the rows on the screen: with a
  // notebook “Trips”, the query “trips” offers nothing.
  if (!name || all.some(({ label }) => label.toLowerCase() === name.toLowerCase())) return null;
  return <Row tagName={name} message={createMessage(name)} onPress={press} />;
}
interface CreationProps {
  query: string;
  all: readonly { label: string }[];
  create(name: string): Promise<void>;
  Row: typeof CreationRow;
}

/**
 * One row of the notebook list. Stacks, and spaces without the right to create notes, are mere
 * headings: they are drawn as a plain View that can't be pressed.
 */
function Place({ place, isSelected, onPress }: { place: PlaceRow; isSelected: boolean; onPress(): void }) {
  const { shareExtension } = useTheme();
  const { kind, label, canWrite, isInside } = place;
  const isLarge = useIsTypeLarge();
  // The tick takes the place of the kind's icon, so a chosen notebook and a chosen space look
  // alike here.
  const Icon = isSelected ? CheckIcon : icons[kind];
  // A notebook never gets the lock, as placeRows leaves out those that can't take a note. A stack
  // has canWrite false too, but is no closed place.
  const isClosed = kind === 'space' && !canWrite;
  const color = isSelected ? shareExtension.textSelectionColor : shareExtension.spaceTextColor;
  const content = (
    <>
      <Icon size={24} {...(isSelected && { color })} />
      <View style={[styles.name, { borderBottomColor: shareExtension.borderColor }]}>
        <HalcyonText numberOfLines={isLarge ? 2 : 1} style={[looks.name, styles.shrink, { color }]}>
          {label}
        </HalcyonText>
        {isClosed && <LockIcon size={16} accessibilityLabel={text('selectorClosed')} />}
      </View>
    </>
  );
  const style = [styles.row, isInside && styles.inside, isClosed && styles.closed];
  if (kind === 'stack' || isClosed) return <View style={style}>{content}</View>;
  return (
    <Pressable role="radio" aria-checked={isSelected} onPress={onPress} style={style}>
      {content}
    </Pressable>
  );
}

interface NotebookSelectorProps {
  selected: Container | null;
  onSelect(container: Container): void;
  onBack(): void;
}
/** The places for new notes. */
export function NotebookSelector({ selected, onSelect, onBack }: NotebookSelectorProps) {
  const [query, setQuery] = useState('');
  // Undefined until the first read ends. That keeps “nothing found” and the offer to create from
  // appearing while the places are still on their way.
  const [places, setPlaces] = useState<Places>();
  const rowHeight = usePlaceRowHeight();
  useEffect(() => {
    // After a failure the lists are empty rather than undefined, so the user sees the message for
    // an empty list and can still create a notebook.
    readPlaces().then(setPlaces, (error) => {
      logger.error('Failed obtaining notebooks', error);
      setPlaces({ notebooks: [], spaces: [] });
    });
  }, []);
  // The chosen id goes along because placeRows keeps that place in the list even if it doesn't
  // match the query.
  const rows = useMemo(
    () => (places ? placeRows(places, query, selected?.id) : []),
    [places, query, selected],
  );
  // Handles its own failures with a log entry and an alert. The new notebook is handed to onSelect
  // directly; the places aren't read again, so the list here doesn't contain it.
  const create = async (label: string) => {
    try {
      const id = await createNotebookMutation.execute({ notebookName: label });
      // Without an id nothing is chosen and the list stays open.
      if (id) onSelect({ id, label, isWorkspace: false });
    } catch (error) {
      logger.error('No notebook was made', error);
      showAlert(failureText(error));
    }
  };
  return (
    <Selector
      title={text('notebookSelectorTitle')}
      placeholder={text('notebookSelectorSearchbarPlaceholder')}
      {...{ query, setQuery, onBack }}
    >
      {places && <Creation query={query} all={places.notebooks} create={create} Row={CreationRow} />}
      {places && !rows.length && <Nothing>{text('noNotebooksFound')}</Nothing>}
      <VirtualList
        data={rows}
        keyOf={({ id }) => id}
        rowHeight={rowHeight}
        style={styles.fill}
        renderItem={(place) => (
          <Place
            place={place}
            isSelected={place.id === selected?.id}
            onPress={() =>
              onSelect({ id: place.id, label: place.label, isWorkspace: place.kind === 'space' })
            }
          />
        )}
      />
    </Selector>
  );
}

interface TagSelectorProps {
  selected: readonly Tag[];
  /** Tags that a note in the chosen place can't have. */
  unfit: ReadonlySet<string>;
  /**
   * Gets the whole new selection, not just the tag that was pressed.
   */
  onChange(tags: readonly Tag[]): void;
  onBack(): void;
}
export function TagSelector({ selected, unfit, onChange, onBack }: TagSelectorProps) {
  const [query, setQuery] = useState('');
  const [tags, setTags] = useState<readonly (Tag & { refsCount: number })[]>();
  const { selectionColor, shareExtension } = useTheme();
  const rowHeight = usePlaceRowHeight();
  const isLarge = useIsTypeLarge();
  useEffect(() => {
    tagsQuery.execute({ order: IndexOrderType.Asc }).then(setTags, (error) => {
      logger.error('Error fetching tags', error);
      setTags([]);
    });
  }, []);
  // An empty list stands in for tags that haven't loaded. The message and the offer below check
  // tags itself, so they can tell loading from finding nothing.
  const rows = useMemo(() => (tags ?? []).filter(({ label }) => includeCompare(label, query)), [tags, query]);
  /** If none of the user's tags fits, the place can't get a new one either. */
  const isForeign = tags !== undefined && tags.length > 0 && tags.every(({ id }) => unfit.has(id));
  const create = async (label: string) => {
    const id = await createTag(label, { isForNote: true });
    // Without an id no tag was made, and the query stays so that the user can change it.
    if (!id) return;
    // The new tag goes to the top without another read, with a count of 0 as no note has it yet.
    // Clearing the query afterwards brings back the full list, with the new tag ticked.
    setTags((before = []) => [{ id, label, refsCount: 0 }, ...before]);
    onChange([...selected, { id, label }]);
    setQuery('');
  };
  return (
    <Selector
      title={text('tagSelectorTitle')}
      placeholder={text('tagSelectorSearchbarPlaceholder')}
      {...{ query, setQuery, onBack }}
    >
      {tags && !isForeign && <Creation query={query} all={tags} create={create} Row={CreateButton} />}
      {tags && !rows.length && <Nothing>{text('noTagsFound')}</Nothing>}
      <VirtualList
        data={rows}
        keyOf={({ id }) => id}
        rowHeight={rowHeight}
        style={styles.fill}
        renderItem={({ id, label, refsCount }) => {
          // Compared by id, because the selected tags are other objects than the loaded ones, and
          // may carry an older label.
          const isSelected = selected.some((tag) => tag.id === id);
          const Box = isSelected ? CheckboxIcon : EmptyCheckboxIcon;
          // The tag “sea” with three notes reads “sea(3)”.
          const named = `${label}(${refsCount})`;
          // Both ticking and unticking start from the list without this tag, so no id can get in
          // twice.
          const others = selected.filter((tag) => tag.id !== id);
          // A tag that doesn't fit the place can't be ticked, but one that is already ticked stays
          // pressable. Otherwise somebody who changes the place after choosing tags couldn't take
          // it off again.
          return (
            <Pressable
              role="checkbox"
              aria-checked={isSelected}
              disabled={unfit.has(id) && !isSelected}
              accessibilityLabel={unfit.has(id) ? text('tagNotForPlace', { TAG: label }) : undefined}
              onPress={() => onChange(isSelected ? others : [...others, { id, label }])}
              style={[styles.row, unfit.has(id) && styles.closed]}
            >
              <Box color={isSelected ? selectionColor : shareExtension.placeHolderColor} />
              <View style={[styles.name, { borderBottomColor: shareExtension.borderColor }]}>
                <HalcyonText
                  numberOfLines={isLarge ? 2 : 1}
                  style={[looks.name, styles.shrink, { color: shareExtension.textTagListColor }]}
                >
                  {named}
                </HalcyonText>
              </View>
            </Pressable>
          );
        }}
      />
    </Selector>
  );
}

/**
 * In a style array the later entry wins, so inside has to follow row to replace its paddingStart
 * with one that is 30 wider. The closed style dims both the spaces without write access and the
 * tags that don't fit.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  shrink: { flexShrink: 1 },
  title: { flexDirection: 'row', alignItems: 'center', height: 56, paddingEnd: space.lg },
  back: { width: 56, height: 56, alignItems: 'center', justifyContent: 'center' },
  search: { height: 40, marginHorizontal: space.lg, marginBottom: space.lg },
  row: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: space.lg, paddingStart: space.lg },
  inside: { paddingStart: space.lg + 30 },
  closed: { opacity: 0.5 },
  name: {
    flex: 1,
    alignSelf: 'stretch',
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    paddingEnd: space.lg,
    borderBottomWidth: 1,
  },
  nothing: { ...looks.body, textAlign: 'center', marginTop: space.xxl },
});
