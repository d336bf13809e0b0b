import { type ComponentProps, memo } from 'react';
import { Pressable, ScrollView, StyleSheet, View } from 'react-native';
import type { PageFunctionName, ParagraphContext } from '../../pages/editor/protocol';
import { I18NTable, type TextKey, translate } from '../i18n';
import {
  BoldIcon,
  ChecklistIcon,
  type IconComponent,
  ItalicIcon,
  ListIcon,
  NumberedListIcon,
  UnderlineIcon,
  useKeyboardVisible,
  useSafeAreaInsets,
  useTheme,
} from '../kit';

type Command = Extract<
  PageFunctionName,
  | 'toggleBoldface'
  | 'toggleItalics'
  | 'toggleUnderline'
  | 'insertTodoList'
  | 'insertUnorderedList'
  | 'insertOrderedList'
>;
interface Item {
  command: Command;
  Icon: IconComponent;
  label: TextKey<'NoteEditor'>;
  isOn(paragraph: ParagraphContext): boolean;
}
const items: readonly Item[] = [
  { command: 'insertTodoList', Icon: ChecklistIcon, label: 'listPanelChecklist', isOn: list('todolist') },
  { command: 'toggleBoldface', Icon: BoldIcon, label: 'formatBarBold', isOn: ({ state }) => state.bold },
  { command: 'toggleItalics', Icon: ItalicIcon, label: 'formatBarItalic', isOn: ({ state }) => state.italic },
  {
    command: 'toggleUnderline',
    Icon: UnderlineIcon,
    label: 'formatBarUnderline',
    isOn: ({ state }) => state.underline,
  },
  { command: 'insertUnorderedList', Icon: ListIcon, label: 'listPanelBulletList', isOn: list('ul') },
  { command: 'insertOrderedList', Icon: NumberedListIcon, label: 'listPanelNumberList', isOn: list('ol') },
];
function list(kind: string): Item['isOn'] {
  return ({ value }) => value.insertunorderedlist === kind;
}

/** A press on a bar must leave the caret, and with it the keyboard, where they are. */
export const keepsFocus = {
  onMouseDown: (event: { preventDefault(): void }) => event.preventDefault(),
} as ComponentProps<typeof View>;

interface Props {
  paragraph: ParagraphContext | undefined;
  onCommand(command: Command): void;
}
export const FormatBar = memo(function FormatBar({ paragraph, onCommand }: Props) {
  const { formattingBar } = useTheme();
  const { bottom } = useSafeAreaInsets();
  // The keyboard covers the edge that has to be kept free.
  const free = useKeyboardVisible() ? 0 : bottom;
  return (
    <View
      {...keepsFocus}
      role="toolbar"
      style={[
        styles.bar,
        { backgroundColor: formattingBar.backgroundColor, borderTopColor: formattingBar.borderColor },
        { height: 50 + free, paddingBottom: free },
      ]}
    >
      <ScrollView
        horizontal
        keyboardShouldPersistTaps="always"
        showsHorizontalScrollIndicator={false}
        contentContainerStyle={styles.items}
      >
        {items.map(({ command, Icon, label, isOn }) => {
          const isActive = Boolean(paragraph && isOn(paragraph));
          return (
            <Pressable
              key={command}
              role="button"
              aria-pressed={isActive}
              disabled={!paragraph}
              accessibilityLabel={translate(I18NTable.NoteEditor, label)}
              onPress={() => onCommand(command)}
              style={[styles.button, isActive && { backgroundColor: formattingBar.activeBackgroundColor }]}
            >
              <Icon
                size={22}
                color={
                  paragraph
                    ? isActive
                      ? formattingBar.activeIconColor
                      : formattingBar.iconColor
                    : formattingBar.disabledIconColor
                }
              />
            </Pressable>
          );
        })}
      </ScrollView>
    </View>
  );
});
const styles = StyleSheet.create({
  bar: { borderTopWidth: StyleSheet.hairlineWidth },
  items: {
    flexGrow: 1,
    maxWidth: 440,
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: 6,
    gap: 4,
  },
  button: { width: 44, height: 44, borderRadius: 8, alignItems: 'center', justifyContent: 'center' },
});
