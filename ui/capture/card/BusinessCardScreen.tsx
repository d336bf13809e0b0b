/*
 * Shows the picture of a card above a contact form, fills the form from the service's reading and
 * stores the result as a note. The reading and the user's edits share the state `contact`, and
 * each new card goes to `onWrite`. The ref `step` decides who may finish: saving moves it from
 * 'open' to 'saved', a failure moves it back, and 'answered' means that the end is settled. The
 * buttons pop the screen and then call the owner back. If the screen goes away without an answer,
 * the cleanup stores what is there.
 */
import { CloudOff } from 'lucide-react-native';
import { useEffect, useMemo, useRef, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { createLogger } from '../../../core/logger';
import type { PickedImage } from '../../../host/types';
import type { Contact } from '../../../pages/editor/protocol';
import type { Screen } from '../../app/navigation/routes';
import { useGetContainerAndTags } from '../../app/shell/accessors';
import { PageCameraResultType } from '../../app/shell/pageCamera';
import { useBar } from '../../app/shell/useBar';
import { tellFailedInsertion } from '../../editor/attachments/refusedFiles';
import { textsOf } from '../../i18n';
import {
  corners,
  HalcyonText,
  hideSpinner,
  host,
  icon,
  showAlert,
  showSpinner,
  space,
  useBackHandler,
  useLatest,
  useNavigation,
  useSafeAreaInsets,
  useScreenTitleID,
  useTheme,
} from '../../kit';
import { CameraSavingAsComponent } from '../camera/pages/CameraSavingAsComponent';
import { ContactForm, noContact } from '../contact/ContactForm';
import { BusinessCardHeaderButtons } from './BusinessCardHeaderButtons';
import { CardPicture } from './CardPicture';
import type { BusinessCardParams } from './feature';
import { readCard } from './readCard';
import { saveCardNote } from './saveCardNote';

const logger = createLogger('camera');
const text = textsOf('BusinessCardScreen');
const form = textsOf('ContactEditorScreen');
const UnreadIcon = icon(CloudOff);

/** Makes a contact note of a business card: the service reads it, and people correct what it has read. */
export const BusinessCardScreen: Screen = () => {
  const navigation = useNavigation<'BusinessCardScreenStack'>();
  useBar(null);
  const { bgPrimaryColor, list } = useTheme();
  const { top } = useSafeAreaInsets();
  const titleID = useScreenTitleID();
  const getContainerAndTags = useGetContainerAndTags();
  // Keeps the params of the first render, so the effects that depend on `params` don't run again
  // when the navigation hands out a new object.
  const params = useRef(navigation.state.params as unknown as BusinessCardParams).current;
  const { imageUrl, imageMime, shouldDoImageScan } = params;
  // Without a scan there is nothing to wait for, so the empty form opens at once.
  const [reading, setReading] = useState<'reading' | 'read' | 'unread'>(
    shouldDoImageScan ? 'reading' : 'read',
  );
  const [contact, setContact] = useState<Contact>(noContact);
  const [photo, setPhoto] = useState<PickedImage>();
  // Becomes true only through the form's two callbacks. What the service has read doesn't count as
  // a change by the user.
  const [isChanged, setChanged] = useState(false);
  // A ref rather than state, because a second press or the cleanup must see the new value at once,
  // before another render.
  const step = useRef<'open' | 'saved' | 'answered'>('open');

  useEffect(() => {
    if (!shouldDoImageScan) return;
    // The cleanup sets this to false, so an answer that comes late can't fill a form that is gone.
    let isHere = true;
    const show = (read: Contact | null) => {
      if (!isHere) return;
      if (read) setContact(read);
      setReading(read ? 'read' : 'unread');
    };
    // A failure and an empty answer end alike: `show(null)` leaves the contact empty, and 'unread'
    // opens the form with a notice above it.
    readCard(params.unturnedUrl ?? imageUrl, imageMime).then(show, (error) => {
      logger.info('The card wasn’t read:', error);
      show(null);
    });
    return () => {
      isHere = false;
    };
  }, [imageUrl, imageMime, shouldDoImageScan, params]);

  // Gives a new object only when the contact, the picture or the portrait changes. The effect
  // below depends on that, or it would write on each render.
  const card = useMemo(
    () => ({ contact, image: { path: imageUrl, mime: imageMime }, photo }),
    [contact, imageUrl, imageMime, photo],
  );
  // Store each change, since the app may end at any time.
  useEffect(() => {
    // Compares by identity: the untouched start value isn't written, but a form that somebody has
    // emptied by hand is a new object and is.
    if (card.contact !== noContact || card.photo) params.onWrite(card);
  }, [card, params]);
  // The portrait's file goes only after the note is made, so a failed save can be repeated with
  // the same file. If the file can't be removed, that is just logged, since the note exists by
  // then.
  const saveNote = async () => {
    await saveCardNote(card, await getContainerAndTags());
    if (photo)
      await host()
        .files.unlink(photo.path)
        .catch((error) => logger.warn('A portrait is still there', error));
  };
  // Sets 'answered' before the pop, because the cleanup that runs when the screen goes away must
  // find it. Otherwise it would store a note for a deleted card, or call `onDone` besides the
  // chosen answer.
  const leave = (answer: () => void) => {
    if (step.current === 'answered') return;
    step.current = 'answered';
    navigation.pop();
    answer();
  };
  const save = async () => {
    // Lets a save start only from 'open', so a second press during the first save makes no second
    // call.
    if (step.current !== 'open') return;
    step.current = 'saved';
    showSpinner(text('saving'));
    try {
      await saveNote();
    } catch (error) {
      // Opens the card again for another try or another type. The form and the portrait are still
      // as they were.
      step.current = 'open';
      tellFailedInsertion(error);
      return;
    } finally {
      // Runs after the early return in the catch as well, so the spinner goes away in both cases.
      hideSpinner();
    }
    // The note exists from here on, and the buttons only choose where to go. `step` stays 'saved'
    // meanwhile, so if the screen closes in another way, the cleanup calls `onDone` without saving
    // again.
    showAlert(text('saveNoteAlertTitle'), text('saveNoteAlertMessage'), [
      { text: text('backToCameraButton'), onPress: () => leave(() => params.onReturnToCamera('Saved')) },
      { text: text('doneButton'), onPress: () => leave(params.onDone) },
    ]);
  };
  const drop = () =>
    showAlert(
      text('deleteTitle'),
      undefined,
      [
        { text: form('confirmationCancel'), style: 'cancel' },
        {
          text: text('deleteButton'),
          style: 'destructive',
          onPress: () => leave(() => params.onReturnToCamera('Deleted')),
        },
      ],
      { cancelable: true },
    );
  /** Changes the card back to another type of page, which stays with the others. */
  const changeType = (type: PageCameraResultType) => {
    // Once a save has begun, the card can't become a page any more, or it would end up as both.
    if (type === PageCameraResultType.BusinessCard || step.current !== 'open') return;
    // The screen stays under a spinner until the owner reports that the type has changed, and only
    // then leaves.
    const keepPicture = () => {
      showSpinner();
      params.onChangeCurrentImageContentType(type, () => {
        hideSpinner();
        leave(() => params.onReturnToCamera('ChangedType'));
      });
    };
    // Asks only if the user has typed something or chosen a portrait. A text that just came from
    // the service is given up without a question.
    if (!isChanged) return keepPicture();
    showAlert(
      form('confirmationTitle'),
      form('confirmationBody'),
      [
        { text: form('confirmationCancel'), style: 'cancel' },
        { text: form('confirmationDiscard'), style: 'destructive', onPress: keepPicture },
      ],
      { cancelable: true },
    );
  };
  // A step back turns the card into a document page, so the picture isn't lost. It takes the same
  // path as a choice of type, including the question about changes.
  useBackHandler(true, () => changeType(PageCameraResultType.Document));

  // A link may also close the screen. The user hasn't discarded the text then.
  const end = useLatest(async () => {
    // Takes the old step before overwriting it, since the rest depends on how far the card had
    // come.
    const { current: before } = step;
    step.current = 'answered';
    if (before === 'answered') return;
    if (before === 'open') {
      // Compares by content here: a card with nothing read and nothing changed makes no note and
      // no call to `onDone`. A card that was read but not edited differs from `noContact` and is
      // saved.
      if (!isChanged && JSON.stringify(contact) === JSON.stringify(noContact)) return;
      await saveNote();
    }
    // Also reached from 'saved', where the note isn't made again and the owner is only told.
    params.onDone();
  });
  // A cleanup can't wait for a promise, and there is no screen left for an alert, so a failure
  // goes to the log.
  useEffect(
    () => () =>
      void end.current().catch((error) => logger.error('A business card has become no note:', error)),
    [end],
  );

  return (
    <View
      id={titleID}
      aria-label={text('businessCardNoteTitle')}
      style={[styles.screen, { backgroundColor: bgPrimaryColor, paddingTop: top }]}
    >
      <BusinessCardHeaderButtons
        onLeftButton={drop}
        onRightButton={() => void save()}
        isSaveDisabled={reading === 'reading'}
      />
      <ScrollView
        keyboardDismissMode="on-drag"
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={styles.content}
      >
        <CardPicture url={imageUrl} isReading={reading === 'reading'} />
        {reading === 'unread' ? (
          <View role="status" style={styles.unread}>
            <UnreadIcon size={20} color={list.subtitleColor} />
            <HalcyonText look="detail" style={{ color: list.subtitleColor, flexShrink: 1 }}>
              {text(host().network.isInternetReachable === false ? 'readOnline' : 'notRead')}
            </HalcyonText>
          </View>
        ) : null}
        <View style={styles.kind}>
          <CameraSavingAsComponent
            isOnBlack={false}
            currentContentType={PageCameraResultType.BusinessCard}
            changeContentType={changeType}
          />
        </View>
        {reading === 'reading' ? (
          <ComingForm />
        ) : (
          <ContactForm
            contact={contact}
            photo={photo?.path}
            isNew={reading === 'unread' || !shouldDoImageScan}
            onChange={(name, value) => {
              setChanged(true);
              // Builds on the latest contact rather than the rendered one, so two changes before
              // the next render don't undo each other.
              setContact((before) => ({ ...before, [name]: value }));
            }}
            onChangePhoto={(chosen) => {
              setChanged(true);
              setPhoto(chosen);
            }}
          />
        )}
      </ScrollView>
    </View>
  );
};

/**
 * Each width is also the key of its row, so no value may occur twice.
 */
const lineWidths = ['38%', '47%', '31%', '65%', '72%'] as const;
/** Grey lines where the fields will be. */
function ComingForm() {
  const { list, highlightColor } = useTheme();
  const grey = { backgroundColor: highlightColor };
  return (
    <View aria-hidden>
      <View style={styles.photo}>
        <View style={[styles.portrait, grey]} />
        <View style={[styles.line, grey, { width: '29%' }]} />
      </View>
      {lineWidths.map((width) => (
        <View key={width} style={[styles.row, { borderBottomColor: list.dividerColor }]}>
          <View style={[styles.line, grey, { width }]} />
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  content: { paddingHorizontal: space.lg, paddingBottom: space.xxxl },
  unread: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.sm,
    marginTop: space.md,
  },
  kind: { marginTop: space.md },
  photo: { flexDirection: 'row', alignItems: 'center', gap: space.lg, paddingVertical: space.lg },
  portrait: { width: 64, height: 64, borderRadius: corners.round },
  row: { height: 52, justifyContent: 'center', borderBottomWidth: 1 },
  line: { height: 10, borderRadius: corners.round },
});
