/*
 * Chooses what stands above the note, depending on the state of the editor, and passes each press
 * on to the editor or its page. EditorHeader picks between the search panel, the overlay header
 * and the normal row of a left and a right side. Each part subscribes only to the pieces of state
 * that it needs, to avoid rendering with every letter. RightSide also carries out what the note
 * was opened for, once its content is loaded.
 */
import { useContext, useEffect, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { createLogger } from '../../../../core/logger';
import type { NoteEditorParams } from '../../../app/shell/AppNavigation';
import { SplitViewBarContext } from '../../../app/split/SplitViewBar';
import {
  BackButton,
  barFontScale,
  barMargin,
  expectTyping,
  focusFirst,
  GrowingIcons,
  useLatest,
  useNavigation,
  useTheme,
} from '../../../kit';
import { keepsFocus } from '../../bars/keepsFocus';
import { isSaveAsTemplateDisabled, saveAsTemplate } from '../../templates/noteTemplates';
import type { Editor } from '../Editor';
import { FindAndReplace } from '../find/FindAndReplace';
import { printNote } from '../printing';
import { ExpandButton, NoteEditorNavigationLeftButtons } from './NoteEditorNavigationLeftButtons';
import { NoteEditorNavigationRightButtons } from './NoteEditorNavigationRightButtons';
import { OverlayHeader } from './OverlayHeader';

const logger = createLogger('editor');

interface Props {
  editor: Editor;
  /** Absent where there is nothing to go back to. */
  onBack?: (() => void) | undefined;
}

/**
 * While reading, it has the way back and the options of the note. While editing, it has "Done", undo and redo. While
 * searching, it is replaced by the search.
 */
export function EditorHeader({ editor, onBack }: Props) {
  const isFinding = editor.use((state) => state.isFinding);
  const isDimmed = useNavigation<'NoteEditor'>().getParam('overlayHeader', false);
  const isWriting = editor.use((state) => state.phase === 'writing');
  const header = useRef<View>(null);
  /** Whether the focus was in the header. It only gets there by keys. */
  const hadFocus = useRef(false);
  // The cleanup runs when writing ends, after the button has left the page. The browser then puts
  // the focus on the body, and the keyboard user would have to start from the top. If the focus
  // has moved to another element, it is left there.
  useEffect(() => {
    if (!isWriting) return;
    return () => {
      // A key has pressed "Done", which had the focus and is gone.
      if (hadFocus.current && document.activeElement === document.body) focusFirst(header.current);
    };
  }, [isWriting]);
  // Has to stay below the hooks, which React needs in the same order at each render.
  if (isFinding) return <FindPanel editor={editor} />;
  const left = <LeftSide editor={editor} onBack={onBack} />;
  // Below an overlay there is only the left side. RightSide isn't mounted then, so a pending
  // thenDo waits.
  if (isDimmed) return <OverlayHeader headerLeft={left} headerStyle={styles.header} />;
  return (
    <View
      ref={header}
      {...keepsFocus}
      onFocus={() => {
        hadFocus.current = true;
      }}
      onBlur={() => {
        hadFocus.current = false;
      }}
      style={styles.header}
    >
      {left}
      <View style={styles.spring} />
      <RightSide editor={editor} />
    </View>
  );
}

function LeftSide({ editor, onBack }: Props) {
  const { noteEditor } = useTheme();
  const { isBottomBarSplit, isDetailFullWidth } = useContext(SplitViewBarContext);
  const isExpandDisabled = useNavigation<'NoteEditor'>().getParam('isExpandDisabled', false);
  const isWriting = editor.use((state) => state.phase === 'writing');
  const isUploading = editor.use((state) => state.isUploading);
  const isRecording = editor.use((state) => state.isRecording);
  const undo = editor.use((state) => state.undo);
  // An upload keeps these buttons even if writing has ended, but with all of them disabled except
  // for the one that expands. During a recording, “Done” is disabled while undo and redo still
  // work.
  if (isWriting || isUploading)
    return (
      <View style={styles.left}>
        <NoteEditorNavigationLeftButtons
          canUndo={isWriting && undo.canUndo}
          canRedo={isWriting && undo.canRedo}
          isDoneEnabled={!isUploading && !isRecording}
          isExpandDisabled={isExpandDisabled}
          onUndo={() => editor.page?.send('performUndo')}
          onRedo={() => editor.page?.send('performRedo')}
          onDone={() => editor.stopWriting()}
        />
      </View>
    );
  // The way back takes precedence. Without it, the button to expand appears if the bottom bar is
  // split, or if the note already has the full width and needs a way to give it up.
  if (onBack) return <BackButton onPress={onBack} tintColor={noteEditor.headerIconColor} />;
  if (!isBottomBarSplit && !isDetailFullWidth) return null;
  return (
    <View style={styles.left}>
      <ExpandButton />
    </View>
  );
}

/**
 * Asks the page before leaving for the other screen. If there is no page, the screen opens without
 * the counts.
 */
async function showNoteInfo({ page, state: { noteID }, navigation }: Editor): Promise<void> {
  const countInfo = await page?.ask('countInfo');
  navigation.push('NoteInfoStack', { noteID, countInfo });
}

/** Does once what the note was opened for. */
function useWhatComesThen(
  editor: Editor,
  actions: Record<NonNullable<NoteEditorParams['thenDo']>, () => void>,
): void {
  const isShown = editor.use((state) => state.isContentLoaded);
  const navigation = useNavigation<'NoteEditor'>();
  const thenDo = navigation.getParam('thenDo');
  const latest = useLatest({ navigation, actions });
  // The parameter is cleared before the action starts, so that showing the header again, for
  // example after a search, doesn't repeat it. The actions are new objects at each render; reading
  // them through the ref keeps them from restarting the effect.
  useEffect(() => {
    if (!isShown || !thenDo) return;
    latest.current.navigation.setParams({ thenDo: undefined });
    latest.current.actions[thenDo]();
  }, [isShown, thenDo, latest]);
}

function RightSide({ editor }: { editor: Editor }) {
  // Don't use the whole state, which changes with each letter of the title.
  const noteID = editor.use((state) => state.noteID);
  const isLackingText = editor.use((state) => state.phase === 'lacking');
  const isRecording = editor.use((state) => state.isRecording);
  const isTitlePassed = editor.use((state) => state.isTitlePassed);
  // open() shows the field only after the page has answered, so expectTyping() has to come before
  // it.
  const findAndReplace = () => {
    expectTyping();
    void editor.find.open();
  };
  const print = () => printNote(editor);
  const makeTemplate = () => void saveAsTemplate(editor);
  // Stands above the early return because it is a hook. It also runs while no buttons are shown.
  useWhatComesThen(editor, { findAndReplace, print, saveAsTemplate: makeTemplate });
  if (!noteID || isLackingText) return null;
  return (
    <NoteEditorNavigationRightButtons
      id={noteID}
      isTitlePassed={isTitlePassed}
      onFindAndReplaceTap={findAndReplace}
      onPrintNote={print}
      onSaveAsTemplate={makeTemplate}
      onShowNoteInfo={() =>
        void showNoteInfo(editor).catch((error) => logger.error('Could not open the note info', error))
      }
      onGivenAway={() => {
        // A plain field of the editor, not a part of its state, so setting it renders nothing.
        editor.isGivenAway = true;
      }}
      forceCleanupSelection={() => editor.page?.send('clearSelection')}
      // Save first, so that a copy contains the last changes.
      prepareOptions={() => editor.leaving.save()}
      buttonsProps={{
        // A function, so the answer is worked out when it is needed and not with each render of
        // the header.
        isSaveAsTemplateDisabled: () => isSaveAsTemplateDisabled(editor),
        isDuplicateNoteButtonDisabled: isRecording,
      }}
    />
  );
}

/**
 * Connects the panel to the editor. Finding and closing go through editor.find, which keeps the
 * wanted text and the state in step; stepping and replacing go straight to the page. Each callback
 * looks up the page when it is called, and does nothing if there is none.
 */
function FindPanel({ editor }: { editor: Editor }) {
  const results = editor.use((state) => state.findResults);
  const canEdit = editor.use((state) => state.canEdit);
  return (
    <GrowingIcons most={barFontScale}>
      <FindAndReplace
        value={editor.find.beginning}
        readOnly={!canEdit}
        results={results}
        onFind={(wanted, options) => editor.find.find(wanted, options)}
        onFindPrev={() => editor.page?.send('findPrev')}
        onFindNext={() => editor.page?.send('findNext')}
        onReplace={(replacement, all) => editor.page?.send('replace', replacement, all)}
        onDismiss={() => editor.find.close()}
      />
    </GrowingIcons>
  );
}

const styles = StyleSheet.create({
  header: { height: 56, flexDirection: 'row', alignItems: 'center', paddingEnd: barMargin },
  // The back button has a margin of its own.
  left: { flexDirection: 'row', marginStart: barMargin },
  spring: { flex: 1 },
});
