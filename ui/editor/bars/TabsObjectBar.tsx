/*
 * Draws one tab for each bar name, side by side, and tells the caller which was pressed. It keeps
 * no state: the selected index comes from outside and a press just reports an index, so the look
 * changes when the caller passes a new one.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import { type TextKey, textsOf } from '../../i18n';
import { fonts, HalcyonText, useSafeAreaInsets, useTheme } from '../../kit';
import { singleObjectBarHeight } from './heights';

const text = textsOf('NoteEditor');
/**
 * A name that isn't here is shown as it stands. Both kinds of link share one title, so two tabs
 * can read the same.
 */
const titles: Record<string, TextKey<'NoteEditor'>> = {
  FormattingBar: 'formatBarTabText',
  TableObjectBar: 'formatBarTabTable',
  ImageObjectBar: 'formatBarTabImage',
  PDFObjectBar: 'formatBarTabPDF',
  GenericAttachmentObjectBar: 'formatBarTabAttachment',
  LinkObjectBar: 'formatBarTabLink',
  RichlinkObjectBar: 'formatBarTabLink',
  ForeignContentObjectBar: 'formatBarTabForeignContent',
  ContactObjectBar: 'formatBarTabContact',
  TaskObjectBar: 'formatBarTabTask',
};

interface Props {
  /**
   * The names serve as React keys, so they must differ from each other.
   */
  tabNames: readonly string[];
  currentTabIndex: number;
  /**
   * Called for the tab that is already open as well; the caller decides whether that matters.
   */
  selectNewTab(index: number): void;
}
export function TabsObjectBar({ tabNames, currentTabIndex, selectNewTab }: Props) {
  const { left, right } = useSafeAreaInsets();
  return (
    <View
      role="tablist"
      aria-label={text('formatBarTabs')}
      style={[styles.row, { marginStart: left, marginEnd: right }]}
    >
      {tabNames.map((name, index) => (
        <TabsObjectBarTabView
          key={name}
          tabName={titles[name] ? text(titles[name]) : name}
          isSelected={index === currentTabIndex}
          selectTab={() => selectNewTab(index)}
        />
      ))}
    </View>
  );
}

interface TabProps {
  /** As it is shown. */
  tabName: string;
  isSelected: boolean;
  selectTab(): void;
}
function TabsObjectBarTabView({ tabName, isSelected, selectTab }: TabProps) {
  // The selected tab takes the bar's background and has no line below, so it looks joined to the
  // bar; the others are set apart by a border.
  const { formattingBar, noteEditor, textColor, tab } = useTheme();
  return (
    <Pressable
      role="tab"
      aria-selected={isSelected}
      onPress={selectTab}
      style={[
        styles.tab,
        isSelected
          ? { backgroundColor: formattingBar.backgroundColor }
          : {
              backgroundColor: noteEditor.backgroundColor,
              borderBottomColor: formattingBar.borderColor,
              borderBottomWidth: 1,
            },
      ]}
    >
      {isSelected ? <View style={[styles.mark, { backgroundColor: formattingBar.activeIconColor }]} /> : null}
      <HalcyonText
        look="body"
        numberOfLines={2}
        maxFontSizeMultiplier={1.3}
        style={[
          fonts.main.semiBold,
          styles.title,
          { color: isSelected ? textColor : tab.inactiveTitleColor },
        ]}
      >
        {tabName}
      </HalcyonText>
    </Pressable>
  );
}

/**
 * The mark is positioned absolutely, so it appears at the top of the tab without moving the title.
 */
const styles = StyleSheet.create({
  row: { height: singleObjectBarHeight, flexDirection: 'row' },
  tab: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  mark: { position: 'absolute', top: 0, start: 0, end: 0, height: 2 },
  title: { textAlign: 'center' },
});
