/*
 * Lets the user choose the default notebook from those that may become it. The entries are loaded
 * once on mounting and kept in the state of DefaultNotebookPicker, and both the banner with the
 * present default and the greyed row are derived from their isDefault marks. A choice moves the
 * mark at once, then runs the mutation, and moves the mark back if that fails. The inner screen
 * and its rows only draw what they are given and report presses upwards.
 */
import { useCallback, useEffect, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { logger } from '../../../core/logger';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import { defaultNotebookIDQuery, gql, notebookSetAsDefaultMutation } from '../../data';
import { textsOf } from '../../i18n';
import {
  CheckIcon,
  GrowingIcons,
  HalcyonText,
  NotebookIcon,
  space,
  useIsTypeLarge,
  useLatest,
  usePlaceRowHeight,
  useSafeAreaInsets,
  useTheme,
  VirtualList,
} from '../../kit';

const text = textsOf('NotebookSettings');

/**
 * Sorted by label, and among equal labels the most recently created comes first. The later steps
 * filter and map without sorting, so this order is the one on the screen.
 */
const notebooksThatCanBeMadeDefaultQuery = gql(`{
  NotebookList(sorts: [{ field: label, order: ASC }, { field: created, order: DESC }]) {
    list { label id CommandPolicy { canMakeDefault } }
  }
}`);

/**
 * isDefault is worked out here by comparing IDs. It isn't a field of the notebook, so it has to be
 * kept up to date by hand after a choice.
 */
interface PickerEntry {
  id: string;
  label: string;
  isDefault: boolean;
}

interface RowProps {
  label: string;
  isDefault: boolean;
  onPress(): void;
}
/**
 * The row of the present default is greyed and can't be pressed, so choosing it again never
 * reaches the mutation.
 */
function DefaultNotebookPickerRow({ label, isDefault, onPress }: RowProps) {
  const { list, disabledColor, iconTintColor } = useTheme();
  const isLarge = useIsTypeLarge();
  return (
    <Pressable
      role="button"
      disabled={isDefault}
      onPress={onPress}
      style={({ pressed }) => [styles.fill, pressed && { backgroundColor: list.highlightColor }]}
    >
      <View style={styles.row}>
        <NotebookIcon color={isDefault ? disabledColor : iconTintColor} />
        <View style={[styles.name, { borderBottomColor: list.dividerColor }]}>
          <HalcyonText
            look="name"
            numberOfLines={isLarge ? 2 : 1}
            style={{ color: isDefault ? disabledColor : list.titleColor }}
          >
            {label}
          </HalcyonText>
        </View>
      </View>
    </Pressable>
  );
}

interface ScreenProps {
  data: readonly PickerEntry[];
  /** The present default's name; empty while it isn't known. */
  currentDefaultNotebook: string;
  onPress(entry: PickerEntry): void;
}
function DefaultNotebookPickerScreen({ data, currentDefaultNotebook, onPress }: ScreenProps) {
  const { bottom } = useSafeAreaInsets();
  const { bgPrimaryColor, list, selectionColor } = useTheme();
  // The banner is at least 70 high and follows larger rows: a row height of 50 gives 70, one of 90
  // gives 90.
  const rowHeight = usePlaceRowHeight();
  // onPress is a new function on each render of the parent. Going through the ref keeps renderItem
  // the same for the list, while a press still calls the newest handler, which knows the present
  // default.
  const press = useLatest(onPress);
  const renderItem = useCallback(
    (entry: PickerEntry) => (
      <DefaultNotebookPickerRow
        label={entry.label}
        isDefault={entry.isDefault}
        onPress={() => press.current(entry)}
      />
    ),
    [press],
  );
  // Entries with an empty label are dropped only when the list is drawn. They remain in the data.
  return (
    <View style={[styles.fill, { backgroundColor: bgPrimaryColor }]}>
      <HalcyonText
        look="detail"
        style={[styles.description, { color: list.subtitleColor, borderBottomColor: list.dividerColor }]}
      >
        {text('defaultNotebookDescription')}
      </HalcyonText>
      {currentDefaultNotebook ? (
        <View
          style={[
            styles.current,
            { minHeight: Math.max(70, rowHeight), borderBottomColor: list.dividerColor },
          ]}
        >
          <GrowingIcons>
            <NotebookIcon />
            <HalcyonText look="name" numberOfLines={1} style={[styles.fill, { color: list.titleColor }]}>
              {currentDefaultNotebook}
            </HalcyonText>
            <CheckIcon color={selectionColor} />
          </GrowingIcons>
        </View>
      ) : null}
      <VirtualList
        data={data.filter(({ label }) => label)}
        keyOf={({ id }) => id}
        rowHeight={rowHeight}
        renderItem={renderItem}
        contentContainerStyle={{ paddingBottom: bottom + 24 }}
      />
    </View>
  );
}

/** The present default can't be made the default, and is listed all the same. */
async function loadEntries(): Promise<PickerEntry[]> {
  // The queries run one after the other, and if either fails the whole load rejects: the effect
  // logs it and the list stays empty.
  const notebooks = await notebooksThatCanBeMadeDefaultQuery.execute();
  const defaultID = await defaultNotebookIDQuery.execute();
  // A notebook without a CommandPolicy counts as one that can't be made the default, so it is kept
  // only if its ID is that of the default.
  return notebooks
    .filter(({ id, CommandPolicy }) => id === defaultID || CommandPolicy?.canMakeDefault)
    .map(({ id, label }) => ({ id, label, isDefault: id === defaultID }));
}

export const DefaultNotebookPicker: Screen = () => {
  useBar({ title: text('defaultNotebookSettingsTitle') });
  const [entries, setEntries] = useState<readonly PickerEntry[]>([]);
  useEffect(() => {
    loadEntries().then(setEntries, (error) => logger.error('Failed to get default notebooks data: ', error));
  }, []);
  // Undefined until the entries are loaded, or if none of them is the default. The name then
  // becomes an empty string, which hides the banner.
  const current = entries.find(({ isDefault }) => isDefault);
  // Rewrites the mark of each entry, so the old one is cleared in the same step: with a, b and c,
  // mark('b') gives false, true, false. Updating from the old state keeps it correct when calls
  // follow each other before a render.
  const mark = (id: string) =>
    setEntries((old) => old.map((entry) => ({ ...entry, isDefault: entry.id === id })));
  // The mark moves before the mutation is sent, so that the banner and the rows answer the press
  // without waiting for the service.
  const choose = async ({ id, label }: PickerEntry) => {
    mark(id);
    try {
      await notebookSetAsDefaultMutation.execute({ notebookId: id });
      logger.info(`Notebook set as default: |${id}|: ${label}`);
    } catch (error) {
      // This closure still holds the entry that was the default when the row was pressed, whatever
      // mark has changed since. After a failed move from a to b, a is therefore marked again.
      if (current) mark(current.id);
      logger.error('Failed to set default notebook: ', error);
    }
  };
  return (
    <DefaultNotebookPickerScreen
      data={entries}
      currentDefaultNotebook={current?.label ?? ''}
      onPress={(entry) => void choose(entry)}
    />
  );
};

const styles = StyleSheet.create({
  description: { padding: space.lg, borderBottomWidth: 1 },
  current: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.lg,
    paddingVertical: space.md,
    paddingHorizontal: space.lg,
    borderBottomWidth: 4,
  },
  fill: { flex: 1 },
  row: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: space.lg, paddingStart: space.lg },
  name: {
    flex: 1,
    alignSelf: 'stretch',
    justifyContent: 'center',
    paddingEnd: space.lg,
    borderBottomWidth: 1,
  },
});
