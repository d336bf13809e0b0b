/*
 * Shows a pinned note as a preview that can't be edited, by drawing it in the editor's web page.
 * The outer view watches the note, has its text fetched if that is missing, and chooses between
 * the preview, a spinner, a message and the error state of the parent. Preview opens the page,
 * waits until it says it is ready, and then sends it the set-up, again whenever that changes.
 * Pictures go the other way round: the page asks for them and they are sent back one by one.
 */
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native';
import { PageFrame } from '../../../host/web/PageFrame';
import type { CeSetupConfig } from '../../../pages/editor/protocol';
import {
  featuresEnabled,
  MetricName,
  useIsInternetReachable,
  useListedName,
  useLogErrorOnce,
  useSubscription,
} from '../../data';
import {
  type EditorNote,
  LONGEST_WAIT_FOR_TEXT_MS,
  noteCheckForUpdatesMutation,
  noteEditorDataQuery,
} from '../../editor/documents';
import { EditorPage } from '../../editor/page/EditorPage';
import { usePageText } from '../../editor/page/pageText';
import { headerOf } from '../../editor/screen/header/noteHeader';
import { descriptorsOf, pageWords, titleOf } from '../../editor/screen/opening';
import { normalizeTaskGroups, noteTaskGroupsQuery } from '../../editor/tasks/taskGroups';
import { textsOf } from '../../i18n';
import { corners, HalcyonText, host, space, useFontScale, useTheme } from '../../kit';
import { useReportWidgetLoaded } from '../HomeContext';
import { homeLogger } from '../widgets';

interface Props {
  id: string;
  /** Whether the widget will soon be visible. Only then is the note's page loaded, since it is large. */
  isNear: boolean;
  onPress(): void;
  /** Shown instead of a note that is in the trash or can't be read. */
  errorStateComponent: ReactNode;
}
/** Shows the beginning of the note in its page. A tap anywhere on it opens the note. */
export function PinnedNoteView({ id, isNear, onPress, errorStateComponent }: Props) {
  const { data: note, loading, errors } = useSubscription(noteEditorDataQuery, { id });
  useReportWidgetLoaded(!loading, MetricName.HomePinnedNoteAggregatedLoad);
  useLogErrorOnce(errors, 'PinnedNoteView');
  const { rootBackgroundColor, list } = useTheme();
  const name = useListedName({ id, label: note?.label ?? '' }, note !== undefined);
  // Null means that the note is known but its text isn't on hand. While the note itself is loading
  // the value is undefined, which doesn't count as missing, so no fetch starts then. An empty text
  // is not missing either.
  const isTextMissing = note?.content.content === null;
  // Unlike in the suggested tabs, an unknown state counts as online here, so the fetch is tried
  // without waiting for certainty.
  const isOffline = useIsInternetReachable() === false;
  const [hasFailed, setHasFailed] = useState(false);
  // Try again as soon as there is a network.
  useEffect(() => {
    if (!isTextMissing || isOffline) return;
    // Cleared by the clean-up, so a late failure for an earlier id, or after unmounting, is logged
    // but doesn't mark the present note as failed.
    let isCurrent = true;
    const fail = (error?: unknown) => {
      homeLogger.warn('The pinned note’s text can’t be fetched yet:', error);
      if (isCurrent) setHasFailed(true);
    };
    // Running out of time counts as a failure, but the request goes on. If the text arrives later
    // through the subscription, isTextMissing turns false, the clean-up resets hasFailed, and the
    // preview replaces the message.
    const timer = setTimeout(fail, LONGEST_WAIT_FOR_TEXT_MS);
    noteCheckForUpdatesMutation
      .execute({ id })
      .catch(fail)
      .finally(() => clearTimeout(timer));
    // Runs before each new attempt as well as on unmounting. Resetting the failure brings the
    // spinner back for the next note or the next try.
    return () => {
      isCurrent = false;
      clearTimeout(timer);
      setHasFailed(false);
    };
  }, [id, isTextMissing, isOffline]);
  if (errors?.length || note?.inTrash) return errorStateComponent;
  // Offline, a missing text is reported at once. Online, the spinner stays until the fetch fails
  // or takes too long.
  const isUnreadable = isTextMissing && (isOffline || hasFailed);
  return (
    <Pressable
      role="button"
      accessibilityLabel={name}
      onPress={onPress}
      style={({ pressed }) => [
        styles.card,
        !isUnreadable && styles.tall,
        pressed && { backgroundColor: list.highlightColor },
      ]}
    >
      {note && !isTextMissing && isNear ? (
        <Preview key={id} note={note as EditorNote} />
      ) : isUnreadable ? (
        <View style={styles.missing}>
          <HalcyonText look="heading">{name}</HalcyonText>
          <HalcyonText look="body" style={{ color: list.subtitleColor }}>
            {textsOf('NoteEditor')('noteEditorDownloadErrorDescription')}
          </HalcyonText>
        </View>
      ) : (
        <Waiting />
      )}
      {!isUnreadable && (
        <View
          style={[
            styles.fading,
            { backgroundImage: `linear-gradient(transparent, ${rootBackgroundColor})` } as object,
          ]}
        />
      )}
    </Pressable>
  );
}

const Waiting = () => (
  <ActivityIndicator size="large" color={useTheme().spinnerColor} style={StyleSheet.absoluteFill} />
);

/** Sends the page the pictures that it requests. Those that fail are requested again when the network is back. */
function usePictures() {
  // The state initialiser runs once per mount, so the map of failed pictures and the show function
  // stay the same through all redraws.
  const [pictures] = useState(() => {
    const missing = new Map<string, () => void>();
    return {
      async show({ hash, url }: { hash?: string; url?: string }, page: EditorPage): Promise<void> {
        if (!url) return;
        // Removed before the attempt, so that a picture that now loads isn't asked for again at
        // the next change of network. A failure puts it back.
        missing.delete(url);
        try {
          const blob = await host().resourceCache.getBlob(url);
          page.send('updateExistingResourceInfo', [{ hash, blob, state: 'loaded' }]);
        } catch (error) {
          // A closed page can't show the picture any more, so nothing is logged or kept for
          // another try.
          if (page.isClosed) return;
          homeLogger.warn('A picture of the pinned note can’t be shown yet:', error);
          // Remembers the page together with the picture, so a later try answers the page that
          // asked. The key is the address, so several failures of one picture lead to one new try.
          missing.set(url, () => void pictures.show({ hash, url }, page));
          page.send('updateExistingResourceInfo', [{ hash, state: 'error' }]);
        }
      },
      showMissing() {
        // Each call removes its own entry from the map straight away, so the loop goes over a
        // copy.
        for (const show of [...missing.values()]) show();
      },
    };
  });
  useEffect(
    () => host().network.onChange((isReachable) => isReachable && pictures.showMissing()),
    [pictures],
  );
  return pictures.show;
}

function Preview({ note }: { note: EditorNote }) {
  const darkmode = useTheme().name === 'Dark';
  const html = usePageText(darkmode);
  const fontScale = useFontScale();
  // The set-up waits while this is loading, so that a note with tasks isn't first drawn without
  // them.
  const { data: tasks, loading: areTasksLoading } = useSubscription(
    noteTaskGroupsQuery,
    { id: note.id },
    { skip: !featuresEnabled.tasks },
  );
  // Set when the page says it is ready, whereas the port ref below holds the page from its
  // creation. Messages therefore wait for a page that listens, and unmounting can close one that
  // hasn't become ready.
  const [page, setPage] = useState<EditorPage | null>(null);
  const [isDrawn, setIsDrawn] = useState(false);
  const port = useRef<EditorPage>(undefined);
  const showPicture = usePictures();
  useEffect(() => () => void port.current?.close(), []);

  // Everything the page needs to draw the note, with editing off. The header is given no parent
  // and no tags, and inTrash is false because PinnedNoteView shows the error state for a note in
  // the trash.
  const setup = useMemo(
    (): CeSetupConfig => ({
      global: pageWords(),
      rte: {
        active: false,
        viewMode: true,
        qdml: note.content.content ?? '',
        resources: descriptorsOf(note),
        imageConfig: { preview: true },
        ...(tasks && { taskGroups: normalizeTaskGroups(tasks) }),
      },
      ...(tasks && { task: {} }),
      note: {
        ...headerOf({ ...note, parent: null, tags: [], inTrash: false }),
        guid: note.id,
        title: titleOf(note),
        newNote: false,
      },
      noteLayout: { marginLeft: space.lg, marginRight: space.lg, marginTop: space.md, useFullWidth: true },
      env: { client: 'halcyon', platform: 'android', fontScale },
      darkmode,
    }),
    [note, tasks, fontScale, darkmode],
  );
  // The data layer returns new records each time, often with the same content.
  const key = JSON.stringify(setup);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key stands for the whole set-up
  useEffect(() => {
    // Before the page is ready there is nothing to send to; its arrival runs the effect again.
    // After that, a new record with the same content gives the same key and the page isn't drawn
    // anew.
    if (!areTasksLoading) page?.send('setup', setup);
  }, [page, key, areTasksLoading]);

  if (!html) return <Waiting />;
  return (
    <View style={styles.page}>
      {!isDrawn && <Waiting />}
      <PageFrame
        html={html}
        onPort={(messages) => {
          // Handles three messages: ready makes the page available to the effect above,
          // contentLoaded removes the spinner, and resourceNeeded fetches a picture.
          port.current = new EditorPage(messages, (said, from) => {
            if (said.name === 'ready') setPage(from);
            else if (said.name === 'contentLoaded') setIsDrawn(true);
            else if (said.name === 'resourceNeeded') void showPicture(said.info, from);
          });
        }}
      />
    </View>
  );
}

/**
 * The height of tall equals that of the Pinned kind in home/kinds.ts, so the two should change
 * together. The page and the fading edge take no pointer events; otherwise they would swallow taps
 * meant for the Pressable around them.
 */
const styles = StyleSheet.create({
  card: { borderRadius: corners.card, overflow: 'hidden' },
  tall: { height: 440 },
  missing: { padding: space.lg, gap: space.sm },
  /** If the page had another colour scheme than its frame, browsers would give it an opaque background. */
  page: { flex: 1, pointerEvents: 'none', colorScheme: 'light' } as never,
  fading: { position: 'absolute', start: 0, end: 0, bottom: 0, height: '20%', pointerEvents: 'none' },
});
