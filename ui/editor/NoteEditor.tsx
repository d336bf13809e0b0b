import { useCallback, useContext, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { createLogger } from '../../core/logger';
import { PageFrame } from '../../host/web/PageFrame';
import type { NoteHeader, PageNotification, ParagraphContext } from '../../pages/editor/protocol';
import { useEarlyText } from '../app/shell/useEarlyText';
import { InFrontContext } from '../base/back';
import { useSubscription } from '../data/client';
import { onLastCall } from '../data/lastCall';
import { type Measurement, MetricName } from '../data/measurements';
import { I18NTable, textsOf, translate } from '../i18n';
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
import { type EditorNote, type NewNote, noteCheckForUpdatesMutation, noteEditorDataQuery } from './documents';
import { EditorPage } from './EditorPage';
import { FormatBar, keepsFocus } from './FormatBar';
import { answerLimitError, isNotFoundError } from './failures';
import { measured } from './measured';
import { useNoteEditorManager } from './NoteEditorManager';
import {
  descriptorsOf,
  headerOf,
  isEmpty,
  type Opening,
  openNewNote,
  openNote,
  setupOf,
  titleOf,
} from './opening';
import { EditorSession } from './session';

const logger = createLogger('editor');
const text = textsOf('NoteEditor');

/** The page is large, and the first list is shown without it. */
function usePageText(isDark: boolean): string | undefined {
  const [html, setHtml] = useState<string>();
  // A new text would load the page anew; once it runs, it is told of another theme.
  const isDarkAtFirst = useRef(isDark).current;
  useEffect(() => {
    import('virtual:editor-page').then(
      ({ default: page }) => setHtml(isDarkAtFirst ? page.replace('<html', '<html class="dark"') : page),
      (error) => logger.error('The editor page could not be loaded', error),
    );
  }, [isDarkAtFirst]);
  return html;
}

async function fillResource(page: EditorPage, hash: string, url: string): Promise<void> {
  try {
    const blob = await host().resourceCache.getBlob(url);
    page.send('updateExistingResourceInfo', [{ hash, blob, state: 'loaded' }]);
  } catch (error) {
    logger.warn(`Could not load the attachment ${hash}`, error as Error);
    page.send('updateExistingResourceInfo', [{ hash, state: 'error' }]);
  }
}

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
  noteID: given,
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
  const html = usePageText(theme.name === 'Dark');
  const isNew = !given;
  const [noteID, setNoteID] = useState(given);

  const [page, setPage] = useState<EditorPage>();
  const [readyPage, setReadyPage] = useState<EditorPage>();
  /** Each page has its own: what it says while it is taken away still belongs there. */
  const sessions = useRef(new WeakMap<EditorPage, EditorSession>()).current;
  const session = page && sessions.get(page);
  /** Null while the text isn't on the device, absent as long as the note is to be opened: at first, and for a new page. */
  const [opening, setOpening] = useState<Opening | null>();
  const ending = useRef<Promise<void>>(undefined);

  const [setUpPage, setSetUpPage] = useState<EditorPage>();
  const isSetUp = page !== undefined && setUpPage === page;
  const [isViewMode, setIsViewMode] = useState(!isNew);
  /** The writing was ended before the page could hear of it. */
  const isLeftEarly = useRef(false);
  // Before anything is drawn: the app's bar leaves as the one for writing comes.
  useLayoutEffect(() => onEditing?.(!isViewMode), [onEditing, isViewMode]);
  const [isBodyFocused, setIsBodyFocused] = useState(false);
  useEarlyText(isNew, isBodyFocused || (isSetUp && isLeftEarly.current), (typed) =>
    page?.send('insertFirst', typed),
  );
  const [paragraph, setParagraph] = useState<ParagraphContext>();
  const [undo, setUndo] = useState({ canUndo: false, canRedo: false });
  const [isGone, setIsGone] = useState(false);
  const { data: note } = useSubscription(
    noteEditorDataQuery,
    { id: noteID ?? '' },
    undefined,
    !noteID || opening === undefined,
  );

  /** Known before the next drawing. */
  const latestID = useRef(given);
  const beginning = useRef(newNote ?? {}).current;
  const loadStarted = useRef(loadStartedMeasurement).current;
  const isToOpen = opening === undefined;
  /** The session that has begun last; an opening that leads to none gives back what it took over. */
  const begun = useRef<string>(undefined);
  const giveBack = useCallback(
    (unused: Opening | null | undefined) => {
      if (!unused?.note || (unused.unsaved?.text ?? unused.unsaved?.label) == null) return;
      manager
        .saveDraft(unused.session, unused.note.id, async () => {})
        .catch((error) => logger.warn(`[${unused.note?.id}] still has an unsaved text`, error));
    },
    [manager],
  );
  useEffect(
    () => () => {
      if (opening?.session !== begun.current) giveBack(opening);
    },
    [opening, giveBack],
  );
  useEffect(() => {
    if (!isToOpen) return;
    let isCurrent = true;
    const open = async () => {
      await ending.current;
      const id = latestID.current;
      const found = await (id ? openNote(manager, id, loadStarted) : openNewNote(beginning));
      if (isCurrent) setOpening(found);
      else giveBack(found);
    };
    open().catch((error) => {
      logger.error(`Could not open the note [${latestID.current}]:`, error);
      if (isCurrent && isNotFoundError(error)) setIsGone(true);
    });
    return () => {
      isCurrent = false;
    };
  }, [isToOpen, manager, beginning, loadStarted, giveBack]);
  useEffect(() => {
    if (!given) return;
    const check = noteCheckForUpdatesMutation.execute({ id: given });
    measured(MetricName.NoteEditorVelloraCheckUpdatesLoad, loadStarted, check).catch((error) =>
      logger.warn('Check for updates failed - note might be stale', error),
    );
  }, [given, loadStarted]);
  const isTextLate = opening === null && note?.content.content != null;
  useEffect(() => {
    if (isTextLate) setOpening(undefined);
  }, [isTextLate]);

  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  const created = useLatest((id: string) => {
    if (!isShown.current) return;
    latestID.current = id;
    setNoteID(id);
    onCreated?.(id);
  });
  const fail = useLatest((error: Error, id: string | undefined) => {
    if (answerLimitError(error, id ?? 'new')) return;
    if (!id) showAlert(translate(I18NTable.Errors, 'errorTitle_NoteCreationFailed'));
    else if (isNotFoundError(error)) {
      logger.error(
        `Note not found during save, setting editor to perpetual read-only state: [${id}]:`,
        error,
      );
      setIsGone(true);
    }
  });

  const titleInPage = useRef('');
  const isTitleFocused = useRef(false);
  const handle = useLatest((notification: PageNotification, from: EditorPage) => {
    const { name, info } = notification;
    const its = sessions.get(from);
    if (name === 'ready' || name === 'preloadedWebView') setReadyPage(from);
    else if (name === 'blocksChanged') its?.blocksChanged(info);
    else if (name === 'contentChanged') its?.contentChanged(info.revision);
    else if (name === 'titleChanged') {
      titleInPage.current = info;
      its?.titleChanged(info);
    } else if (name === 'titleFocused') isTitleFocused.current = info;
    else if (name === 'viewMode') {
      setIsViewMode(info);
      if (info) void its?.save();
    } else if (name === 'focusChanged') {
      setIsBodyFocused(info);
      if (!info) void its?.save();
    } else if (name === 'contextChanged') setParagraph(info.context.paragraph);
    else if (name === 'undoStack') setUndo(info);
    else if (name === 'resourceNeeded' && info.url) void fillResource(from, info.hash ?? '', info.url);
    else if (name === 'openLink' && info.kind === 'link')
      host()
        .openURL(info.url)
        .catch((error) => logger.warn('Could not open a link', error));
  });
  const connect = useCallback(
    (port: MessagePort) => setPage(new EditorPage(port, (...said) => handle.current(...said))),
    [handle],
  );
  useEffect(() => {
    if (!page) return;
    return () => {
      // The note's queue knows of the end before anybody can open the note again.
      ending.current = sessions.get(page)?.end(page.close());
      setOpening(undefined);
    };
  }, [page, sessions]);

  // Set up once, as soon as both the page and the text are there.
  useEffect(() => {
    if (!page || readyPage !== page || !opening || sessions.has(page)) return;
    const { note: opened, text: content, unsaved } = opening;
    const isLost = opened !== undefined && manager.getIsNoteInPermanentErrorState(opened.id);
    const isWritable = opened?.CommandPolicy.canEditContent !== false && !isLost;
    const viewMode =
      isLeftEarly.current || !(isWritable && (isNew || (isEmpty(content) && !hideKeyboardOnOpen)));
    const its: EditorSession = new EditorSession(
      {
        id: opening.session,
        ...(opened ? { noteID: opened.id, hash: opened.content.hash } : { newNote: beginning }),
        text: content,
        label: opening.title,
        untitledNoteLabel: text('untitledNoteLabel'),
        ...(loadStarted && { loadStartedMeasurement: loadStarted }),
      },
      page,
      manager,
      {
        onCreated: (id) => created.current(id),
        onFailure: (error) => fail.current(error, its.noteID),
      },
    );
    sessions.set(page, its);
    begun.current = opening.session;
    titleInPage.current = opening.title;
    setSetUpPage(page);
    setIsViewMode(viewMode);
    page.send(
      'setup',
      setupOf(opening, { viewMode, hideKeyboardOnOpen, fontScale, darkmode: theme.name === 'Dark' }),
    );
    page.send('setActiveContent', isWritable);
    if (isLost) {
      logger.error(
        `Note not found during load, setting editor to perpetual read-only state: [${opened.id}]:`,
        opened.label,
      );
      setIsGone(true);
    }
    if (unsaved) its.takeOver(unsaved);
    // What it was opened with is there without a word of the user's.
    if (!opened && (beginning.noteContent || beginning.label))
      its.make().catch((error) => fail.current(error, undefined));
  }, [
    page,
    readyPage,
    opening,
    sessions,
    manager,
    beginning,
    isNew,
    hideKeyboardOnOpen,
    created,
    fail,
    loadStarted,
    fontScale,
    theme.name,
  ]);

  // A newer version from elsewhere comes in while nobody writes here.
  const isInFront = useContext(InFrontContext);
  const isWriting = !isViewMode && isInFront;
  const isIdle = useLatest(
    () => !isWriting && !session?.hasUnsettledChanges && noteID && !manager.getNoteQueueLength(noteID),
  );
  useEffect(() => {
    if (!page || !session || !note) return;
    const isKnown = ({ content: { content, hash } }: EditorNote) => content === null || hash === session.hash;
    const isTitleKnown = (its: EditorNote) =>
      titleOf(its) === titleInPage.current || isTitleFocused.current || session.hasUnsettledTitle;
    if ((isWriting || isKnown(note) || !isIdle.current()) && isTitleKnown(note)) return;
    let isCurrent = true;
    const update = async () => {
      // What was told may be older than the last save: only the present state is news.
      const now = await noteEditorDataQuery.execute({ id: note.id });
      if (!isCurrent) return;
      if (!isTitleKnown(now)) {
        titleInPage.current = titleOf(now);
        page.send('setTitle', titleInPage.current);
      }
      // A text that the service refused stays on the page, for it is in the journal alone.
      if (isKnown(now) || (await manager.isRefused(note.id, session.hash))) return;
      if (!isCurrent || !isIdle.current()) return;
      const { content, hash } = now.content;
      page.send('setContent', content!, 'qdml', Object.values(descriptorsOf(now)), false);
      session.replaced(content!, hash);
      await manager.setLastNoteHash(note.id, hash);
    };
    update().catch((error) => logger.error(`Could not update the page: [${note.id}]:`, error));
    return () => {
      isCurrent = false;
    };
  }, [page, session, note, manager, isIdle, isWriting]);

  const header = JSON.stringify(note && headerOf(note));
  useEffect(() => {
    if (isSetUp && header) page?.send('setNoteHeader', JSON.parse(header) as NoteHeader);
  }, [page, isSetUp, header]);
  useEffect(() => {
    if (isNew && noteID) page?.send('setNoteGuid', noteID);
  }, [page, isNew, noteID]);
  useEffect(() => page?.send('setDarkMode', theme.name === 'Dark'), [page, theme.name]);

  useEffect(
    () =>
      manager.onRefusal((refusal) => {
        if (refusal.isNotFound && refusal.noteID === latestID.current) setIsGone(true);
      }),
    [manager],
  );
  useEffect(() => {
    if (!isGone) return;
    page?.send('setViewMode', true);
    page?.send('setActiveContent', false);
  }, [page, isGone]);

  const save = useCallback(async () => {
    const its = page && sessions.get(page);
    if (!its || page.isClosed) return;
    page.send('blur');
    try {
      // The last letters may still be held back; they come before the answer.
      await page.ask('cleanup');
      await its.save();
    } catch (error) {
      logger.error(`[${its.noteID}] was left without an answer`, error as Error);
    }
  }, [page, sessions]);
  useEffect(() => setOnWillUpdate?.(save), [setOnWillUpdate, save]);
  useEffect(() => onLastCall(save), [save]);
  // Whoever leaves the app may not come back.
  useEffect(() => host().appState.onChange((state) => state !== 'active' && void session?.save()), [session]);

  const isLeaving = useRef(false);
  const leave = async () => {
    if (isLeaving.current) return;
    isLeaving.current = true;
    await save();
    isLeaving.current = false;
    onClose?.();
  };
  useBackHandler(onClose !== undefined, () => void leave());
  const stopWriting = () => {
    if (isSetUp) return page?.send('setViewMode', true);
    isLeftEarly.current = true;
    setIsViewMode(true);
  };
  useBackHandler(!isViewMode && !(isNew && onClose), stopWriting);

  const canEdit = (note ?? opening?.note)?.CommandPolicy.canEditContent !== false && !isGone;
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
