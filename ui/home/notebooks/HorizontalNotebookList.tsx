/*
 * Draws notebooks as a strip of cards that ends in a card for creating a notebook or for going to
 * the full list. The parent passes ids alone, and each card subscribes to its own notebook and to
 * the newest note in it, so one card can fill in or change without the others. On a press a card
 * first calls the parent's report and then navigates by itself. The first card also reports when
 * the widget has loaded.
 */
import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { useShowNoteList } from '../../app/shell/accessors';
import {
  formatDateNumeric,
  homeNotebookQuery,
  NoteListQuery,
  notebooksCountQuery,
  useSubscription,
} from '../../data';
import { I18NTable, textsOf, translate } from '../../i18n';
import {
  fonts,
  HalcyonText,
  looks,
  NotebookIcon,
  PeopleIcon,
  PlusIcon,
  ShortcutIcon,
  space,
  useAnyNavigation,
  useTheme,
} from '../../kit';
import { CardFrame } from '../cards/CardFrame';
import { CardStrip } from '../cards/CardStrip';
import { LastCard } from '../cards/LastCard';
import { PlaceholderCard } from '../cards/PlaceholderCard';
import { useReportWidgetLoaded } from '../HomeContext';
import type { WidgetMetric } from '../homeState';
import { latestInNotebookQuery } from './documents';

const text = textsOf('Home');

/**
 * These callbacks are for telling the parent what happened. The cards do the navigation
 * themselves, so a handler that navigates too would open a second screen. The index counts from 0.
 */
export interface NotebookStripReports {
  onCreateNew(): void;
  onGoToAll(): void;
  onOpenNotebook(index: number, id: string): void;
}
interface Props extends NotebookStripReports {
  /** Null as long as they aren't known. */
  notebooks: readonly { id: string }[] | null;
  /** Told by the first card. */
  performanceMetric?: WidgetMetric;
}
/**
 * The metric goes to the card at index 0 alone, so that the strip reports one load and not one for
 * every card. The open handler is passed on as it is, and the card supplies index and id; a new
 * closure here would defeat the memo of NotebookCard.
 */
export const HorizontalNotebookList = ({
  notebooks,
  performanceMetric,
  onOpenNotebook,
  onCreateNew,
  onGoToAll,
}: Props) => (
  <CardStrip
    isNotebooks
    items={notebooks}
    renderCard={({ id }, index) => (
      <NotebookCard
        key={id}
        id={id}
        index={index}
        onPress={onOpenNotebook}
        performanceMetric={index === 0 ? performanceMetric : undefined}
      />
    )}
    lastCard={(isCreateMode) => (
      <LastNotebookCard isCreateMode={isCreateMode} onCreateNew={onCreateNew} onGoToAll={onGoToAll} />
    )}
  />
);

interface CardProps {
  id: string;
  index: number;
  onPress(index: number, id: string): void;
  performanceMetric?: WidgetMetric | undefined;
}
/**
 * Redraws when its own subscriptions or the theme change, or when a prop does. The memo compares
 * props by identity, so it helps as long as the parent keeps the same onPress between drawings.
 */
const NotebookCard = memo(function NotebookCard({ id, index, onPress, performanceMetric }: CardProps) {
  const { data: notebook, loading } = useSubscription(homeNotebookQuery, { id }, { isOneOfMany: true });
  useReportWidgetLoaded(!loading, performanceMetric);
  const { textColor, list, shortcutColor } = useTheme();
  const showNoteList = useShowNoteList();
  // The empty default covers the time before the data is there. Then, as in a notebook without
  // notes, latest is undefined and the card shows the notebook's own time. A notebook renamed on 3
  // May whose newest note is from 9 May shows 9 May.
  const { data: [latest] = [] } = useSubscription(latestInNotebookQuery, { id }, { isOneOfMany: true });
  // Stands for a notebook that is still loading as well as for one that isn't found. It has to
  // stay below the hooks, because React needs the same hooks in the same order at every drawing.
  if (!notebook) return <PlaceholderCard isNotebook />;
  const { label, childrenCount, shortcut, shareCount } = notebook;
  const subtitle = { color: list.subtitleColor };
  return (
    <CardFrame
      isNotebook
      onPress={() => {
        onPress(index, id);
        showNoteList(NoteListQuery.notesInNotebookQuery(id));
      }}
    >
      <View style={styles.texts}>
        <HalcyonText numberOfLines={5} style={[fonts.main.semiBold, looks.body, { color: textColor }]}>
          {label}
        </HalcyonText>
        <HalcyonText look="detail" style={subtitle}>
          {translate(I18NTable.Spaces, 'noteSectionHeader', { N: childrenCount })}
        </HalcyonText>
      </View>
      <View style={[styles.foot, { borderTopColor: list.dividerColor }]}>
        <HalcyonText numberOfLines={1} look="detail" style={[styles.date, subtitle]}>
          {formatDateNumeric((latest ?? notebook).updated)}
        </HalcyonText>
        {shortcut && <ShortcutIcon size={18} color={shortcutColor} />}
        {shareCount > 1 && <PeopleIcon size={18} color={list.iconTintColor} />}
      </View>
    </CardFrame>
  );
});

function LastNotebookCard({
  isCreateMode,
  onCreateNew,
  onGoToAll,
}: { isCreateMode: boolean } & Pick<NotebookStripReports, 'onCreateNew' | 'onGoToAll'>) {
  // Subscribed before the mode is looked at, since a hook may not be called conditionally and the
  // mode can change while the card is mounted.
  const { data: count } = useSubscription(notebooksCountQuery);
  const navigation = useAnyNavigation();
  if (isCreateMode)
    return (
      <LastCard
        isNotebook
        Icon={PlusIcon}
        label={text('cardCreateNewNotebook')}
        onPress={() => {
          onCreateNew();
          navigation.navigate('NotebookEditingStack', { isBackButtonVisible: true });
        }}
      />
    );
  return (
    <LastCard
      isNotebook
      Icon={NotebookIcon}
      label={text('cardAllNotebooks')}
      count={count}
      onPress={() => {
        onGoToAll();
        navigation.push('NotebookList', { isBackButtonVisible: true });
      }}
    />
  );
}

const styles = StyleSheet.create({
  texts: { flex: 1, gap: space.xs, overflow: 'hidden', padding: space.sm, paddingTop: space.lg },
  foot: {
    minHeight: 34,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    marginHorizontal: space.sm,
    paddingVertical: space.xs,
    borderTopWidth: 1,
  },
  date: { flex: 1 },
});
