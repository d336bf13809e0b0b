/*
 * Shows one note in a web page inside a native screen and ties an Editor object to React.
 * NoteEditor creates that object once, pushes theme, font scale and focus into it through effects,
 * and reads its state back through editor.use to decide which bars, buttons and covers appear.
 * EditorFrame hands the page's port to the editor, while Banners and PageCover draw from the same
 * editor's state. Leaving runs the other way: the back action saves first, asks if the text is
 * still at risk, and calls onClose only after that.
 */
import { useContext, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { WarmFrame } from '../../../host/web/WarmFrame';
import { isShortcut } from '../../../pages/editor/protocol';
import { type AddOn, AddOnComponentType } from '../../app/shell/addOns';
import { useSetInteractionsEnabled } from '../../app/shell/InteractionBlocker';
import { OverlayScreenContext } from '../../app/shell/later';
import { InFrontContext } from '../../base/back';
import { tellFirstScreen } from '../../base/firstScreen';
import { useShowEvent } from '../../calendar/event/useShowEvent';
import { onLastCall } from '../../data/lastCall';
import type { Measurement } from '../../data/measurements';
import { useListedName } from '../../data/noteNames';
import { textsOf } from '../../i18n';
import {
  keepShortcuts,
  SyncStateContext,
  useBackHandler,
  useFontScale,
  useGoesOn,
  useLatest,
  useNavigation,
  useSafeAreaInsets,
  useScreenTitleID,
  useTheme,
  useTraitCollection,
  useWork,
} from '../../kit';
import { TrashNotice } from '../../notes/TrashNotice';
import { PersonalizationOnboardingContext } from '../../onboarding/firstRun/personalization';
import { AudioBars } from '../attachments/audio/AudioBars';
import { EditorBarArea } from '../bars/EditorBarArea';
import type { NewNote } from '../documents';
import { usePageText } from '../page/pageText';
import { askToLeaveUnsaved } from '../session/failures';
import { useNoteEditorManager } from '../session/NoteEditorManager';
import { Editor } from './Editor';
import { EditorHeader } from './header/EditorHeader';
import { OverToolbarEditButton, OverToolbarViewOnlyButton } from './header/OverToolbarButton';
import type { NotePosition } from './newNote/location';
import type { NewNoteSteps } from './newNote/NewNoteSteps';
import { titleOf } from './opening';
import { PrintingPage } from './printing';
import {
  NoteConflictBanner,
  NoteEditorWidgetBanner,
  NoteNotFoundErrorBanner,
  UnsavedBanner,
} from './states/banners';
import { LoadingNoteEditor } from './states/LoadingNoteEditor';
import { NoteUnavailable } from './states/NoteUnavailable';
import { useAppRater } from './useAppRater';
import { useEarlyTaps } from './useEarlyTaps';
import { useLoadTimeMeasurements } from './useLoadTimeMeasurements';

const text = textsOf('NoteEditor');

interface Props {
  /** Undefined for a new note, which is created with the first change. */
  noteID?: string;
  /**
   * Read once, when the editor is created, so a later change of this prop has no effect here.
   */
  newNote?: NewNote;
  /** The note was begun from the device's home screen. */
  isFromWidget?: boolean | undefined;
  /** Opens an empty note without the keyboard, because the user hasn't asked for it. */
  hideKeyboardOnOpen?: boolean;
  /** Started when the user opened the note. */
  loadStartedMeasurement?: Measurement;
  onCreated?(noteID: string): void;
  initialLocation?: NotePosition | undefined;
  /** What a new note should begin with, besides its text. */
  newNoteSteps?: NewNoteSteps | undefined;
  /** The user has begun or ended writing. */
  onEditing?(isEditing: boolean): void;
  /** Undefined beside a list, where there is nothing to go back to. */
  onClose?(): void;
  /** Registers what must be done before another note replaces this one. */
  setOnWillUpdate?(finish: () => Promise<void>): void;
  /** Registers what is shown over the app's toolbar while the note is open. */
  setAddOns?: (addOns: readonly AddOn[] | undefined) => void;
  /** The words of the search that led to the note. */
  searchRequest?: string;
  /** The text is there. */
  onOpen?(): void;
  /** The id by which a tour finds the formatting bar. */
  formattingBarOwner?: string;
}

/**
 * Leaving out an optional callback changes the screen. Without onClose there is no back action,
 * and without setAddOns the edit button is drawn inside this screen instead of being handed to the
 * parent.
 */
export function NoteEditor({
  noteID,
  newNote,
  isFromWidget,
  hideKeyboardOnOpen = false,
  loadStartedMeasurement,
  onCreated,
  newNoteSteps,
  initialLocation,
  onEditing,
  onClose,
  setOnWillUpdate,
  setAddOns,
  searchRequest,
  onOpen,
  formattingBarOwner,
}: Props) {
  const theme = useTheme();
  const insets = useSafeAreaInsets();
  const fontScale = useFontScale();
  const { isVerticalSizeCompact } = useTraitCollection();
  const manager = useNoteEditorManager();
  const isDark = theme.name === 'Dark';
  const html = usePageText(isDark);
  const navigation = useNavigation<'NoteEditor'>();
  // The editor is built once and would otherwise keep the callback of the first render. Going
  // through the ref lets it call the one passed most recently; showEvent below is wrapped for the
  // same reason.
  const created = useLatest((id: string) => onCreated?.(id));
  const showEvent = useLatest(useShowEvent());
  const { shouldShowLimitedSyncUI: isDownloading } = useContext(SyncStateContext);
  // The initializer runs once per mount, so everything passed here is a starting value. A later
  // noteID or searchRequest doesn't reach this editor. Theme, font scale and navigation can change
  // while the note is open and are therefore passed on separately below.
  const [editor] = useState(
    () =>
      new Editor(manager, {
        noteID,
        newNote,
        isDownloading,
        hideKeyboardOnOpen,
        hasTemplateBar: !isVerticalSizeCompact,
        loadStartedMeasurement,
        fontScale,
        isDark,
        searchRequest,
        formattingBarOwner,
        navigation,
        newNoteSteps,
        initialLocation,
        showEvent: (...event) => showEvent.current(...event),
        onCreated: (id) => created.current(id),
      }),
  );
  // Set during each render, so that the editor doesn't hold on to the navigation object it was
  // created with.
  editor.navigation = navigation;
  // Whatever start returns becomes the effect's cleanup, so it must be a function that undoes the
  // start, or nothing.
  useEffect(() => editor.start(), [editor]);
  // Do this before the browser paints, so that the page changes together with the app.
  useLayoutEffect(() => editor.setDark(isDark), [editor, isDark]);
  useLayoutEffect(() => editor.setFontScale(fontScale), [editor, fontScale]);
  const { showPanelOverlay } = useContext(PersonalizationOnboardingContext);
  const { isOverlayScreenOpen } = useContext(OverlayScreenContext);
  // An open overlay screen counts as being in front of the note even when the surrounding context
  // still says that this screen is.
  const isInFront = useContext(InFrontContext) && !isOverlayScreenOpen;
  useEffect(() => editor.setInFront(isInFront), [editor, isInFront]);
  const screen = useRef<View>(null);
  useGoesOn(screen, isInFront, () => editor.resumeWriting());
  // The parent gets a function returning a promise, and has to await it before it swaps the note,
  // or the work of leaving may still be running.
  useEffect(() => setOnWillUpdate?.(() => editor.leaving.finish()), [editor, setOnWillUpdate]);
  useEffect(() => onLastCall(() => editor.leaving.finish()), [editor]);

  const phase = editor.use((state) => state.phase);
  const isWriting = phase === 'writing';
  const isFinding = editor.use((state) => state.isFinding);
  const hasToolbar = !editor.use((state) => state.isFullSize) && !isFinding;
  const canEdit = editor.use((state) => state.canEdit);
  const isContentLoaded = editor.use((state) => state.isContentLoaded);
  // The three conditions keep the edit button away during full size, during a search in the note,
  // and once writing has begun.
  const canBegin = hasToolbar && canEdit && phase === 'reading';
  // A note that is gone counts as view-only just when its text had already loaded, since otherwise
  // there is nothing to view. For example, phase 'gone' with canEdit false gives true if
  // isContentLoaded is true, and false if it isn't. While writing, the result is false.
  const isViewOnly = hasToolbar && !canEdit && (phase === 'gone' ? isContentLoaded : phase === 'reading');
  // Do this before the browser paints, so that the app's toolbar vanishes when the formatting bar appears.
  useLayoutEffect(() => onEditing?.(isWriting), [onEditing, isWriting]);
  useEffect(() => (isWriting ? keepShortcuts(isShortcut) : undefined), [isWriting]);

  const opened = useLatest(onOpen);
  // Runs when the text becomes loaded, not when the parent passes a new onOpen, because that
  // callback is read through a ref. If isContentLoaded went back to false and then to true, both
  // calls would be made again.
  useEffect(() => {
    if (!isContentLoaded) return;
    tellFirstScreen();
    opened.current?.();
  }, [isContentLoaded, opened]);
  useLoadTimeMeasurements(editor, loadStartedMeasurement);
  useAppRater(editor);

  const isUploading = editor.use((state) => state.isUploading);
  const isBlocked = editor.use((state) => state.isBlocked);
  const setInteractionsEnabled = useSetInteractionsEnabled();
  // Joining both reasons in one value avoids a gap: if an upload ends in the same render in which
  // a block begins, isHeld stays true and the effect below doesn't switch interactions on in
  // between.
  const isHeld = isBlocked || isUploading;
  // The cleanup switches interactions back on when the hold ends and also when the screen unmounts
  // during it. Without it, the app would stay blocked after the note has disappeared.
  useEffect(() => {
    if (!isHeld) return;
    setInteractionsEnabled(false);
    return () => setInteractionsEnabled(true);
  }, [isHeld, setInteractionsEnabled]);
  // While files are being stored, the text can still be edited. If touches were blocked, letters for the title would go into
  // the text.
  const isTextOpen = isWriting && isInFront && isUploading && !isBlocked;

  // The save has to finish before isAtRisk is read, or text about to be stored would raise the
  // question needlessly. With no session nothing is at risk, and the user isn't asked. If the user
  // declines, hasGoneBack becomes false and the note stays open. It is set before onClose, so it
  // already holds when the parent reacts.
  const [leave] = useWork(async () => {
    await editor.leaving.save();
    const canLeave = !editor.session?.isAtRisk || (await askToLeaveUnsaved());
    editor.hasGoneBack = canLeave;
    if (canLeave) onClose?.();
  });
  // Undefined without onClose, which also turns off the back handler below and leaves the header
  // without a back action.
  const goBack = onClose && leave;
  editor.goBack = goBack;
  useBackHandler(goBack !== undefined, () => goBack?.());
  const stopWriting = () => editor.stopWriting();
  // Going back normally ends writing first and leaves the note open. A new note that can be closed
  // is the exception: this handler is off, so going back leaves at once. A new note without
  // onClose still just stops writing.
  useBackHandler(isWriting && !(editor.isNew && onClose), stopWriting);
  const isRecording = editor.use((state) => state.isRecording);
  // The empty handler makes going back do nothing while files are being stored or a recording runs
  // during writing.
  useBackHandler(isUploading || (isRecording && isWriting), () => {});

  // canBegin needs canEdit and isViewOnly needs its opposite, so the two buttons can't both apply.
  // When neither does, undefined takes away what was registered before.
  useEffect(() => {
    if (!setAddOns) return;
    const type = AddOnComponentType.Popup;
    if (canBegin)
      setAddOns([
        { type, component: OverToolbarEditButton, props: { onPress: () => editor.startWriting() } },
      ]);
    else setAddOns(isViewOnly ? [{ type, component: OverToolbarViewOnlyButton }] : undefined);
  }, [editor, setAddOns, canBegin, isViewOnly]);

  // Later siblings are drawn over earlier ones, so PageCover lies on top of the frame and hides
  // the page until its text is right. Until html is there, the cover stands alone. The frame stays
  // mounted across phases; only the bars and buttons around it come and go.
  return (
    <View
      ref={screen}
      style={[styles.screen, { backgroundColor: theme.noteEditor.backgroundColor, paddingTop: insets.top }]}
    >
      <EditorHeader editor={editor} onBack={goBack} />
      {isFromWidget ? <NoteEditorWidgetBanner /> : null}
      <Banners editor={editor} />
      <AudioBars editor={editor} />
      <View style={[styles.screen, isTextOpen && styles.open]} {...useEarlyTaps(editor)}>
        {html ? <EditorFrame editor={editor} html={html} /> : null}
        <PageCover editor={editor} />
        {html ? <PrintingPage editor={editor} html={html} /> : null}
      </View>
      {showPanelOverlay ? (
        <View testID="panel-overlay" style={[StyleSheet.absoluteFill, styles.dim]} />
      ) : null}
      {isWriting && !isFinding ? <EditorBarArea editor={editor} /> : null}
      {canBegin && !setAddOns ? (
        <OverToolbarEditButton
          toolbarHeight={60}
          bottomInset={insets.bottom}
          isKeyboardOpen={false}
          onPress={() => editor.startWriting()}
        />
      ) : null}
    </View>
  );
}

/**
 * The title comes from the full note, or from its head while the note is still missing. It names
 * the frame, and an empty name falls back to the label for untitled notes.
 */
function EditorFrame({ editor, html }: { editor: Editor; html: string }) {
  const noteID = editor.use((state) => state.noteID);
  const about = editor.use(({ note, head }) => note ?? head);
  // The hook can't be called conditionally, so a missing id or title is passed as an empty string,
  // and the last argument says whether there is a title to go by yet.
  const name = useListedName({ id: noteID ?? '', label: about ? titleOf(about) : '' }, about !== undefined);
  return (
    <WarmFrame
      id={useScreenTitleID()}
      html={html}
      title={name || text('untitledNoteLabel')}
      onPort={(port) => editor.connect(port)}
    />
  );
}

/**
 * The conditions are independent, so several banners can be stacked. Closing the unsaved one
 * clears that state in the editor, which removes it. A note in its first session shows no conflict
 * banner, and the trash notice gives way while the user writes.
 */
function Banners({ editor }: { editor: Editor }) {
  const phase = editor.use((state) => state.phase);
  const noteID = editor.use((state) => state.noteID);
  const unsaved = editor.use((state) => state.unsaved);
  return (
    <>
      {unsaved ? <UnsavedBanner news={unsaved} onClose={() => editor.set({ unsaved: undefined })} /> : null}
      {noteID && !editor.isNew ? <NoteConflictBanner noteID={noteID} /> : null}
      {phase === 'gone' ? <NoteNotFoundErrorBanner /> : null}
      {phase !== 'writing' && noteID ? <TrashNotice noteID={noteID} /> : null}
    </>
  );
}

/** Covers the page while it doesn't show the wanted text. */
function PageCover({ editor }: { editor: Editor }) {
  const { noteID, head, note, isChecked, isSlow, isBeginningShown, phase, hasFoundNothing } = editor.use(
    (state) => state,
  );
  // Comes before the loading check, so an unavailable note doesn't appear to load forever. It
  // counts as gone only after the check has finished and found neither note nor head; before that,
  // their absence proves nothing.
  if (editor.isUnavailable && noteID)
    return (
      <NoteUnavailable
        noteID={noteID}
        isGone={isChecked && !note && !head}
        isSlow={isSlow}
        onRefreshed={() => editor.opening.again()}
      />
    );
  // A note that is gone skips the loading view, because its beginning may never be shown and the
  // view would then stay for good.
  if (!isBeginningShown && phase !== 'gone')
    return editor.isNew ? (
      // This also catches taps until the page is ready.
      <View style={StyleSheet.absoluteFill} />
    ) : (
      <LoadingNoteEditor title={head && titleOf(head)} place={head?.parent?.label} />
    );
  // The shade lets touches through, so the page beneath can still be tapped while a search has no
  // match.
  return hasFoundNothing ? <View style={[StyleSheet.absoluteFill, styles.shade]} /> : null;
}

/**
 * The two dark layers ignore touches and merely dim what is below: at opacity 0.6, 40 percent of
 * it still shows through. The open style does the reverse and accepts touches explicitly, which on
 * the web holds even inside a parent that has them turned off.
 */
const styles = StyleSheet.create({
  screen: { flex: 1 },
  open: { pointerEvents: 'auto' },
  dim: { backgroundColor: '#000', opacity: 0.6, pointerEvents: 'none' },
  shade: { backgroundColor: '#000', opacity: 0.44, pointerEvents: 'none' },
});
