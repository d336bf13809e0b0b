/*
 * Loads a web page, clips it when the user presses save, and makes a note of the result.
 * `SnarferView` does the loading and clipping: `onShown` takes the placeholder away, `startClip`
 * begins the clip, and both outcomes arrive in `keep`. That stores the note, closes the screen and
 * opens the editor. Whoever opened the screen learns through `clipResult` whether it ended as
 * 'clipped', 'error' or 'cancel'.
 */
import { useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { createLogger, logAndDiscardError } from '../../../core/logger';
import type { Screen } from '../../app/navigation/routes';
import { useShowNoteEditor } from '../../app/shell/accessors';
import { useOwner } from '../../app/shell/LoggedInContext';
import { useBar } from '../../app/shell/useBar';
import { addToNote, sanitizeNoteLabel } from '../../data';
import { I18NTable, textsOf, translate } from '../../i18n';
import {
  corners,
  GlobeIcon,
  HalcyonText,
  KitModal,
  Placeholder,
  PlaceholderLine,
  SaveButton,
  showAlert,
  space,
  useKeptPress,
  useNavigation,
  useTheme,
} from '../../kit';
import type { WebClipResult } from './feature';
import { type Clipper, type ClipResult, SnarferView } from './SnarferView';
import { downloadForClip } from './webFiles';

const logger = createLogger('clipper');
const text = textsOf('XCallbackURL');

/** Clips one page into a new note, on behalf of another app. */
export const SnarferScreen: Screen = () => {
  const { getParam, pop } = useNavigation<'SnarferStack'>();
  const [url, clipResult] = [getParam('url'), getParam('clipResult')];
  const { bgPrimaryColor, list, modalBackgroundColor } = useTheme();
  const showNoteEditor = useShowNoteEditor();
  const clipper = useRef<Clipper>(null);
  /** Never set back to false, since every outcome closes this screen. */
  const [isClipping, setIsClipping] = useState(false);
  const [isShown, setIsShown] = useState(false);
  // The address serves as the title until the view reports one through `updatePageTitle`, so a
  // page without a title still gets a label.
  const [title, setTitle] = useState(url);
  const owner = useOwner();

  const [clip, isClipDue] = useKeptPress(isShown, () => {
    // Disables the save button and opens the modal with the spinner before the clip starts.
    setIsClipping(true);
    clipper.current?.startClip();
  });
  // Closes nothing by itself: the result is told and the screen popped only when the user presses
  // the button of the alert.
  const fail = () =>
    showAlert(text('clipErrorTitle'), text('clipErrorMessage'), [
      {
        text: text('clipErrorOK'),
        onPress() {
          tell('error');
          pop();
        },
      },
    ]);
  // The callback is optional. Without one, the screen works the same and nobody is told.
  const tell = (result: WebClipResult, noteID?: string) => clipResult?.(result, noteID);
  // Handles success and failure alike, since the view gets it for both callbacks; `error` tells
  // them apart.
  const keep = async ({ error, noteContent, attachments, attributes }: ClipResult) => {
    if (error) {
      logger.warn('The page can’t be clipped', error);
      return fail();
    }
    // Declared outside the try, because the steps after it need the note's ID but mustn't count as
    // a failed clip.
    let note: string | null;
    try {
      const untitledNoteLabel = translate(I18NTable.NoteEditor, 'untitledNoteLabel');
      // Details of the source that are empty are left out altogether instead of being stored as
      // empty values.
      const about = {
        untitledNoteLabel,
        label: sanitizeNoteLabel(title, untitledNoteLabel),
        ...(attributes.source && { source: attributes.source }),
        ...(attributes.sourceURL && { sourceUrl: attributes.sourceURL }),
        ...(attributes.sourceApplication && { sourceApplication: attributes.sourceApplication }),
      };
      ({ note } = await addToNote({ note: about, files: attachments, markup: noteContent }, owner));
    } catch (reason) {
      logger.error('Unable to clip web page:', reason);
      // Returns before the pop, so the alert appears while this screen is still open.
      return fail();
    }
    // Has to come before the editor opens, since a pop after that could close the editor instead
    // of this screen.
    pop();
    // The note is kept, whether or not it can be shown.
    if (note) await logAndDiscardError(showNoteEditor(note), 'Could not open the clipped page');
    // Comes last, after the attempt to open the editor. If no note ID came back, the result is
    // still 'clipped', just without an ID.
    tell('clipped', note ?? undefined);
  };
  useBar({
    title: text('clipTitle'),
    leading: 'cancel',
    // Tells the result before the pop, in the same order as after an error.
    onLeave() {
      tell('cancel');
      pop();
    },
    buttons: <SaveButton disabled={isClipDue || isClipping} onPress={clip} />,
  });
  // The view is mounted from the start, with the placeholder laid over it. Mounting it only after
  // `isShown` would never work, because its own `onShown` sets that flag.
  return (
    <View style={{ flex: 1, backgroundColor: bgPrimaryColor }}>
      <SnarferView
        ref={clipper}
        src={url}
        type="url"
        title=""
        name={title}
        inhibitClipOnLoad
        clipSuccess={keep}
        clipError={keep}
        cors={downloadForClip}
        updatePageTitle={setTitle}
        onShown={() => setIsShown(true)}
      />
      {!isShown && (
        <View style={[styles.waiting, { backgroundColor: bgPrimaryColor }]}>
          <View style={styles.address}>
            <GlobeIcon size={16} />
            <HalcyonText look="detail" numberOfLines={1} style={{ flex: 1, color: list.subtitleColor }}>
              {url.replace(/^https?:\/\//, '')}
            </HalcyonText>
          </View>
          <Placeholder>
            <PlaceholderLine style={{ height: 160, borderRadius: corners.thumbnail }} />
            <PlaceholderLine width={70} height={24} />
            {[100, 96, 100, 92, 60, 100, 98, 75].map((width, i) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: they never change
              <PlaceholderLine key={i} width={width} />
            ))}
          </Placeholder>
        </View>
      )}
      <KitModal transparent animationType="fade" visible={isClipping}>
        <View style={[styles.busy, { backgroundColor: modalBackgroundColor }]}>
          <ActivityIndicator size="large" color="white" />
        </View>
      </KitModal>
    </View>
  );
};

const styles = StyleSheet.create({
  waiting: { ...StyleSheet.absoluteFill, gap: space.lg, padding: space.lg },
  address: { flexDirection: 'row', alignItems: 'center', gap: space.sm },
  busy: { flex: 1, alignItems: 'center', justifyContent: 'center' },
});
