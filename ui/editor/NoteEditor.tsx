import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { createLogger } from '../../core/logger';
import { PageFrame } from '../../host/web/PageFrame';
import type {
  CeSetupConfig,
  PageNotification,
  ParagraphContext,
  ResourceDictionary,
} from '../../pages/editor/protocol';
import { DEFAULT_NOTE_CONTENT } from '../../qdml';
import { useSubscription } from '../data/client';
import { createNoteMutation, updateNoteLabelMutation } from '../data/documents';
import { getLocaleForCommonEditor, I18NTable, translate } from '../i18n';
import {
  BackButton,
  EditIcon,
  fonts,
  HalcyonText,
  HeaderTextButton,
  host,
  RedoIcon,
  showAlert,
  UndoIcon,
  useBackHandler,
  useFontScale,
  useLatest,
  useSafeAreaInsets,
  useTheme,
} from '../kit';
import { type EditorNote, noteCheckForUpdatesMutation, noteEditorDataQuery } from './documents';
import { EditorPage } from './EditorPage';
import { FormatBar, keepsFocus } from './FormatBar';
import { isNotFoundError } from './failures';
import { useNoteEditorManager } from './NoteEditorManager';
import { EditorSession } from './session';

const logger = createLogger('editor');
const text = (key: string) => translate(I18NTable.NoteEditor, key);

/** The page is large, and the first list is shown without it. */
let pageText: Promise<string> | undefined;
export const loadEditorPage = (): Promise<string> =>
  (pageText ??= import('virtual:editor-page').then((page) => page.default));

function usePageText(isDark: boolean): string | undefined {
  const [html, setHtml] = useState<string>();
  // A new text would load the page anew; once it runs, it is told of another theme.
  const isDarkAtFirst = useRef(isDark).current;
  useEffect(() => {
    loadEditorPage().then(
      (page) => setHtml(isDarkAtFirst ? page.replace('<html', '<html class="dark"') : page),
      (error) => logger.error('The editor page could not be loaded', error),
    );
  }, [isDarkAtFirst]);
  return html;
}

/** What a new note begins with. */
interface NewNote {
  /** The default notebook when absent. */
  container?: string;
  tags?: readonly string[];
  label?: string;
  noteContent?: string;
}

/** A note that doesn't exist yet is made at once: what is typed needs a place. */
function useNoteID(
  noteID: string | undefined,
  newNote: NewNote | undefined,
  onCreated?: (noteID: string) => void,
): string | undefined {
  const report = useLatest(onCreated);
  const given = useRef(newNote).current;
  const [created, setCreated] = useState<string>();
  const isAsked = useRef(false);
  useEffect(() => {
    if (noteID || isAsked.current) return;
    isAsked.current = true;
    const note = {
      noteContent: DEFAULT_NOTE_CONTENT,
      ...given,
      untitledNoteLabel: text('untitledNoteLabel'),
    };
    const take = (id: string) => {
      setCreated(id);
      report.current?.(id);
    };
    createNoteMutation.execute(note).then(take, (error) => {
      logger.error('Failed to create:', error);
      showAlert(translate(I18NTable.Errors, 'errorTitle_NoteCreationFailed'));
    });
  }, [noteID, given, report]);
  return noteID ?? created;
}

const descriptorsOf = (note: EditorNote): ResourceDictionary =>
  Object.fromEntries(
    note.attachments.map(({ data, mime, filename, width, height }) => [
      data.hash,
      { hash: data.hash, url: data.url ?? undefined, filesize: data.size, mime, filename, width, height },
    ]),
  );

const isEmpty = (content: string) =>
  !/<qd-note[^>]*>[\s\S]*?(?:[^\s<>][^<>]*<|<(?:qd-media|hr|table)\b)/.test(content);

interface Props {
  /** Absent for a new note. */
  noteID?: string;
  newNote?: NewNote;
  onCreated?(noteID: string): void;
  /** The user has begun or ended writing. */
  onEditing?(isEditing: boolean): void;
  /** Absent beside a list: then there is nothing to go back to. */
  onClose?(): void;
  /** Takes what must be done before another note comes into the editor's place. */
  setOnWillUpdate?(finish: () => Promise<void>): void;
}

export function NoteEditor({
  noteID: given,
  newNote,
  onCreated,
  onEditing,
  onClose,
  setOnWillUpdate,
}: Props) {
  const theme = useTheme();
  const insets = useSafeAreaInsets();
  const fontScale = useFontScale();
  const manager = useNoteEditorManager();
  const html = usePageText(theme.name === 'Dark');
  const isNew = !given;
  const noteID = useNoteID(given, newNote, onCreated);
  const [isSaved, setIsSaved] = useState(false);
  const { data: note } = useSubscription(
    noteEditorDataQuery,
    { id: noteID ?? '' },
    undefined,
    !noteID || !isSaved,
  );

  const [page, setPage] = useState<EditorPage>();
  const [isReady, setIsReady] = useState(false);
  const session = useRef<EditorSession>(undefined);
  const [isSetUp, setIsSetUp] = useState(false);
  const [isViewMode, setIsViewMode] = useState(!isNew);
  // Before anything is drawn: the app's bar leaves as the one for writing comes.
  useLayoutEffect(() => onEditing?.(!isViewMode), [onEditing, isViewMode]);
  const [isBodyFocused, setIsBodyFocused] = useState(false);
  const [paragraph, setParagraph] = useState<ParagraphContext>();
  const [undo, setUndo] = useState({ canUndo: false, canRedo: false });
  const [isGone, setIsGone] = useState(false);

  // What an earlier editor of the note still writes comes first.
  useEffect(() => {
    if (!noteID) return;
    let isCurrent = true;
    void manager.whenSaved(noteID).then(() => isCurrent && setIsSaved(true));
    if (given)
      noteCheckForUpdatesMutation
        .execute({ id: noteID })
        .catch((error) => logger.warn('Check for updates failed - note might be stale', error));
    return () => {
      isCurrent = false;
    };
  }, [manager, noteID, given]);

  const fail = useCallback((error: Error) => {
    if (isNotFoundError(error)) setIsGone(true);
    else showAlert(text('saveFailureTitle'), text('saveFailureMessage'));
  }, []);

  const handle = useLatest((notification: PageNotification) => {
    const { name, info } = notification;
    if (name === 'ready' || name === 'preloadedWebView') setIsReady(true);
    else if (name === 'blocksChanged') session.current?.blocksChanged(info);
    else if (name === 'contentChanged') session.current?.contentChanged(info.revision);
    else if (name === 'viewMode') {
      setIsViewMode(info);
      if (info) void session.current?.save();
    } else if (name === 'focusChanged') {
      setIsBodyFocused(info);
      if (!info) void session.current?.save();
    } else if (name === 'contextChanged') setParagraph(info.context.paragraph);
    else if (name === 'undoStack') setUndo(info);
    else if (name === 'titleChanged' && noteID)
      updateNoteLabelMutation
        .execute({ noteID, label: info, untitledNoteLabel: text('untitledNoteLabel') })
        .catch((error) => logger.error(`Could not set the title: [${noteID}]:`, error));
    else if (name === 'resourceNeeded' && info.url) void fillResource(info.hash ?? '', info.url);
    else if (name === 'openLink' && info.kind === 'link')
      host()
        .openURL(info.url)
        .catch((error) => logger.warn('Could not open a link', error));
  });
  const fillResource = async (hash: string, url: string) => {
    try {
      const blob = await host().resourceCache.getBlob(url);
      page?.send('updateExistingResourceInfo', [{ hash, blob, state: 'loaded' }]);
    } catch (error) {
      logger.warn(`Could not load an attachment of [${noteID}]:`, error);
      page?.send('updateExistingResourceInfo', [{ hash, state: 'error' }]);
    }
  };
  const connect = useCallback(
    (port: MessagePort) => setPage(new EditorPage(port, (n) => handle.current(n))),
    [handle],
  );
  useEffect(
    () => () => {
      session.current?.end();
      page?.close();
    },
    [page],
  );

  // Set up once, as soon as both the page and the text are there.
  const content = note?.content.content;
  const takenHash = useRef<string | null | undefined>(undefined);
  const hash = note?.content.hash;
  useEffect(() => {
    if (!page || !isReady || !note || content == null || session.current) return;
    const isWritable = note.CommandPolicy.canEditContent && !manager.getIsNoteInPermanentErrorState(note.id);
    const opensForEditing = isWritable && (isNew || isEmpty(content));
    session.current = new EditorSession(note.id, page, manager, content, fail);
    takenHash.current = note.content.hash;
    void manager.setLastNoteHash(note.id, note.content.hash);
    setIsSetUp(true);
    setIsViewMode(!opensForEditing);
    const config: CeSetupConfig = {
      global: { locale: getLocaleForCommonEditor() },
      rte: {
        active: true,
        autoFocusOnEmpty: true,
        qdml: content,
        resources: descriptorsOf(note),
        viewMode: !opensForEditing,
        eagerContentChanged: true,
        smartScroll: true,
        trackContext: true,
      },
      noteLayout: { marginLeft: 16, marginRight: 16, marginTop: 0, useFullWidth: true },
      note: {
        guid: note.id,
        newNote: isNew,
        title: note.isUntitled ? '' : note.label,
        tags: note.tags,
        breadcrumbs: note.parent ? [{ type: 'notebook', ...note.parent }] : [],
      },
      env: { client: 'halcyon', platform: 'android', fontScale },
      darkmode: theme.name === 'Dark',
    };
    page.send('setup', config);
    page.send('setActiveContent', isWritable);
  }, [page, isReady, note, content, manager, isNew, fail, fontScale, theme.name]);

  // A newer version from elsewhere comes in while the note is only read.
  useEffect(() => {
    const current = session.current;
    if (!page || !note || !current || content == null || !hash) return;
    // After a save the note comes once more as it was before: that is no news.
    const isOwn = hash === manager.getLastNoteHash(note.id);
    if (isOwn) takenHash.current = hash;
    if (isOwn || hash === takenHash.current) return;
    if (!isViewMode || current.hasUnsettledChanges || manager.getNoteQueueLength(note.id)) return;
    takenHash.current = hash;
    page.send('setContent', content, 'qdml', Object.values(descriptorsOf(note)), false);
    page.send('setTitle', note.isUntitled ? '' : note.label);
    current.replaced(content);
    void manager.setLastNoteHash(note.id, hash);
  }, [page, note, content, hash, isViewMode, manager]);
  useEffect(() => page?.send('setDarkMode', theme.name === 'Dark'), [page, theme.name]);
  useEffect(() => {
    if (!isGone) return;
    page?.send('setViewMode', true);
    page?.send('setActiveContent', false);
  }, [page, isGone]);

  // Whoever leaves the app may not come back.
  useEffect(
    () => host().appState.onChange((state) => state !== 'active' && void session.current?.save()),
    [],
  );

  const finish = async () => {
    if (!page || page.isClosed) return;
    page.send('blur');
    // The last letters may still be held back; they come before the answer.
    if (session.current)
      await page.ask('cleanup').catch((error) => logger.error(`${noteID} was left without an answer`, error));
    await session.current?.save();
  };
  const latestFinish = useLatest(finish);
  useEffect(() => setOnWillUpdate?.(() => latestFinish.current()), [setOnWillUpdate, latestFinish]);
  const leave = async () => {
    await finish();
    onClose?.();
  };
  useBackHandler(onClose !== undefined, () => void leave());
  useBackHandler(!isViewMode && !(isNew && onClose), () => page?.send('setViewMode', true));

  const canEdit = note?.CommandPolicy.canEditContent === true && !isGone;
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
            <HeaderTextButton isBold onPress={() => page?.send('setViewMode', true)}>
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
      <View style={styles.spring}>
        {html ? (
          <PageFrame html={html} title={note?.label ?? text('untitledNoteLabel')} onPort={connect} />
        ) : null}
      </View>
      {isViewMode && isSetUp && canEdit ? (
        <Pressable
          role="button"
          style={[styles.edit, { backgroundColor: editButton.backgroundColor, bottom: 20 + insets.bottom }]}
          onPress={() => page?.send('setViewMode', false, true)}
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
