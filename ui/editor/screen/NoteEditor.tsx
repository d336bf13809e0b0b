import { useContext, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { WarmFrame } from '../../../host/web/WarmFrame';
import { useEarlyText } from '../../app/shell/useEarlyText';
import { InFrontContext } from '../../base/back';
import { onLastCall } from '../../data/lastCall';
import type { Measurement } from '../../data/measurements';
import { textsOf } from '../../i18n';
import {
  BackButton,
  EditIcon,
  fonts,
  HalcyonText,
  HeaderTextButton,
  RedoIcon,
  UndoIcon,
  useBackHandler,
  useFontScale,
  useLatest,
  useSafeAreaInsets,
  useTheme,
} from '../../kit';
import { TrashNotice } from '../../notes/TrashNotice';
import { FormatBar, keepsFocus } from '../bars/FormatBar';
import type { NewNote } from '../documents';
import { usePageText } from '../page/pageText';
import { useNoteEditorManager } from '../session/NoteEditorManager';
import { Editor } from './Editor';

const text = textsOf('NoteEditor');

interface Props {
  /** Absent for a new note, which is made with the first thing that is written into it. */
  noteID?: string;
  newNote?: NewNote;
  /** An empty note waits to be written in, unless nobody has asked for it. */
  hideKeyboardOnOpen?: boolean;
  /** Begun when the user asked for the note. */
  loadStartedMeasurement?: Measurement;
  onCreated?(noteID: string): void;
  /** The user has begun or ended writing. */
  onEditing?(isEditing: boolean): void;
  /** Absent beside a list: then there is nothing to go back to. */
  onClose?(): void;
  /** Takes what must be done before another note comes into the editor's place. */
  setOnWillUpdate?(finish: () => Promise<void>): void;
}

export function NoteEditor({
  noteID,
  newNote,
  hideKeyboardOnOpen = false,
  loadStartedMeasurement,
  onCreated,
  onEditing,
  onClose,
  setOnWillUpdate,
}: Props) {
  const theme = useTheme();
  const insets = useSafeAreaInsets();
  const fontScale = useFontScale();
  const manager = useNoteEditorManager();
  const isDark = theme.name === 'Dark';
  const html = usePageText(isDark);
  const created = useLatest((id: string) => onCreated?.(id));
  const [editor] = useState(
    () =>
      new Editor(manager, {
        noteID,
        newNote,
        hideKeyboardOnOpen,
        loadStartedMeasurement,
        fontScale,
        isDark,
        onCreated: (id) => created.current(id),
      }),
  );
  useEffect(() => editor.start(), [editor]);
  useEffect(() => editor.setDark(isDark), [editor, isDark]);
  const isInFront = useContext(InFrontContext);
  useEffect(() => editor.setInFront(isInFront), [editor, isInFront]);
  useEffect(() => setOnWillUpdate?.(() => editor.save()), [editor, setOnWillUpdate]);
  useEffect(() => onLastCall(() => editor.save()), [editor]);

  const { isViewMode, isSetUp, isGone, isBodyFocused, paragraph, undo, note } = editor.use((state) => state);
  // Before anything is drawn: the app's bar leaves as the one for writing comes.
  useLayoutEffect(() => onEditing?.(!isViewMode), [onEditing, isViewMode]);
  useEarlyText(editor.isNew, editor.canTakeEarlyText, (typed) => editor.page?.send('insertFirst', typed));

  const isLeaving = useRef(false);
  const leave = async () => {
    if (isLeaving.current) return;
    isLeaving.current = true;
    await editor.save();
    isLeaving.current = false;
    onClose?.();
  };
  useBackHandler(onClose !== undefined, () => void leave());
  const stopWriting = () => editor.stopWriting();
  useBackHandler(!isViewMode && !(editor.isNew && onClose), stopWriting);

  const canEdit = note?.CommandPolicy.canEditContent !== false && !isGone;
  const { page } = editor;
  const { noteEditor, editButton, formattingBar } = theme;
  return (
    <View style={[styles.screen, { backgroundColor: noteEditor.backgroundColor, paddingTop: insets.top }]}>
      <View {...keepsFocus} style={styles.header}>
        {onClose ? <BackButton onPress={() => void leave()} tintColor={noteEditor.headerIconColor} /> : null}
        <View style={styles.spring} />
        {isViewMode ? null : (
          <>
            {(['Undo', 'Redo'] as const).map((name) => {
              const Icon = name === 'Undo' ? UndoIcon : RedoIcon;
              const isPossible = undo[`can${name}`];
              return (
                <Pressable
                  key={name}
                  role="button"
                  accessibilityLabel={text(`noteEditor${name}`)}
                  disabled={!isPossible}
                  style={styles.headerButton}
                  onPress={() => page?.send(`perform${name}`)}
                >
                  <Icon color={isPossible ? noteEditor.headerIconColor : formattingBar.disabledIconColor} />
                </Pressable>
              );
            })}
            <HeaderTextButton isBold onPress={stopWriting}>
              {text('noteEditorDone')}
            </HeaderTextButton>
          </>
        )}
      </View>
      {isGone ? (
        <HalcyonText role="alert" style={[styles.banner, { color: theme.errorColor }]}>
          {text('noteNotFoundBannerMessage')}
        </HalcyonText>
      ) : null}
      {isViewMode && noteID ? <TrashNotice noteID={noteID} /> : null}
      <View style={styles.spring}>
        {html ? (
          <WarmFrame
            html={html}
            title={note?.label ?? text('untitledNoteLabel')}
            onPort={(port) => editor.connect(port)}
          />
        ) : null}
      </View>
      {isViewMode && isSetUp && canEdit ? (
        <Pressable
          role="button"
          style={[styles.edit, { backgroundColor: editButton.backgroundColor, bottom: 20 + insets.bottom }]}
          onPress={() => editor.startWriting()}
        >
          <EditIcon size={20} color={editButton.titleColor} />
          <HalcyonText style={[fonts.main.semiBold, { color: editButton.titleColor, fontSize: 16 }]}>
            {text('editButtonTitle')}
          </HalcyonText>
        </Pressable>
      ) : null}
      {isViewMode ? null : (
        <FormatBar
          paragraph={isBodyFocused ? paragraph : undefined}
          onCommand={(command) => page?.send(command, 'note>toolbar')}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  header: { height: 56, flexDirection: 'row', alignItems: 'center', paddingRight: 6 },
  headerButton: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
  spring: { flex: 1 },
  banner: { paddingHorizontal: 16, paddingBottom: 8, fontSize: 14 },
  edit: {
    position: 'absolute',
    right: 16,
    height: 48,
    borderRadius: 24,
    paddingHorizontal: 20,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    elevation: 4,
  },
});
