import { StyleSheet, View } from 'react-native';
import { createLogger } from '../../../../core/logger';
import { useSubscription } from '../../../data/client';
import { noteOptionsQuery, notePermissionQuery } from '../../../data/documents';
import { I18NTable, textsOf, translate } from '../../../i18n';
import {
  BackButton,
  CheckIcon,
  HeaderImageButton,
  OverflowIcon,
  RedoIcon,
  space,
  UndoIcon,
  useTheme,
} from '../../../kit';
import { OriginOverflowType, useShowOptionsForNote } from '../../../notes/options/useShowOptionsForNote';
import { keepsFocus } from '../../bars/keepsFocus';
import type { Editor } from '../Editor';
import { FindAndReplace } from '../find/FindAndReplace';
import { printNote } from '../printing';

const logger = createLogger('editor');
const text = textsOf('NoteEditor');

interface Props {
  editor: Editor;
  /** Absent where there is nothing to go back to. */
  onBack?: (() => void) | undefined;
}

/** Reading: the way back and the note's options. Writing: done, undo, redo. Searching: the panel for it. */
export function EditorHeader({ editor, onBack }: Props) {
  const { noteEditor } = useTheme();
  const isViewMode = editor.use((state) => state.isViewMode);
  const isFinding = editor.use((state) => state.isFinding);
  if (isFinding) return <FindPanel editor={editor} />;
  return (
    <View {...keepsFocus} style={styles.header}>
      {isViewMode ? (
        onBack && <BackButton onPress={onBack} tintColor={noteEditor.headerIconColor} />
      ) : (
        <NoteEditorNavigationLeftButtons editor={editor} />
      )}
      <View style={styles.spring} />
      <OptionsButton editor={editor} />
    </View>
  );
}

function NoteEditorNavigationLeftButtons({ editor }: { editor: Editor }) {
  const { primaryColor, iconTintColor, formattingBar } = useTheme();
  const tintOf = (canPress: boolean) => (canPress ? iconTintColor : formattingBar.disabledIconColor);
  const { canUndo, canRedo } = editor.use((state) => state.undo);
  return (
    <>
      <HeaderImageButton
        image={CheckIcon}
        tintColor={primaryColor}
        accessibilityLabel={text('noteEditorDone')}
        onPress={() => editor.stopWriting()}
      />
      <HeaderImageButton
        image={UndoIcon}
        tintColor={tintOf(canUndo)}
        disabled={!canUndo}
        accessibilityLabel={text('noteEditorUndo')}
        onPress={() => editor.page?.send('performUndo')}
      />
      <HeaderImageButton
        image={RedoIcon}
        tintColor={tintOf(canRedo)}
        disabled={!canRedo}
        accessibilityLabel={text('noteEditorRedo')}
        onPress={() => editor.page?.send('performRedo')}
      />
    </>
  );
}

function OptionsButton({ editor }: { editor: Editor }) {
  const isSetUp = editor.use((state) => state.isSetUp);
  const noteID = editor.use((state) => state.noteID);
  const of = { id: noteID ?? '' };
  const { data: note } = useSubscription(noteOptionsQuery, of, undefined, !noteID);
  const { data: rights } = useSubscription(notePermissionQuery, of, undefined, !noteID);
  const { showOptionsForNoteWithID } = useShowOptionsForNote(
    noteID,
    note?.label,
    note?.Attributes.Reminder,
    note?.inTrash ?? false,
    rights,
    OriginOverflowType.NoteEditor,
  );
  const open = async () => {
    // A copy is to have what was written last.
    await editor.save();
    showOptionsForNoteWithID({
      onPressOverride: {
        findAndReplace: () => void editor.openFindAndReplace(),
        printNote: () =>
          void printNote(editor).catch((error) => logger.error('The note could not be printed', error)),
      },
    });
  };
  return (
    <HeaderImageButton
      image={OverflowIcon}
      disabled={!isSetUp || !note}
      accessibilityLabel={translate(I18NTable.MainNavigation, 'noteOptionsAccessibilityLabel')}
      onPress={() => void open()}
    />
  );
}

function FindPanel({ editor }: { editor: Editor }) {
  const results = editor.use((state) => state.findResults);
  const canEdit = editor.use((state) => state.canEdit);
  return (
    <FindAndReplace
      value={editor.searchRequest}
      readOnly={!canEdit}
      results={results}
      onFind={(wanted, options) => editor.findText(wanted, options)}
      onFindPrev={() => editor.page?.send('findPrev')}
      onFindNext={() => editor.page?.send('findNext')}
      onReplace={(replacement, all) => editor.page?.send('replace', replacement, all)}
      onDismiss={() => editor.closeFindAndReplace()}
    />
  );
}

const styles = StyleSheet.create({
  header: { height: 56, flexDirection: 'row', alignItems: 'center', paddingHorizontal: space.xs },
  spring: { flex: 1 },
});
