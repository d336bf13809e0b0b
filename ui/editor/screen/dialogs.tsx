import { Pressable, StyleSheet, View } from 'react-native';
import { toError } from '../../../core/errors';
import { createLogger, logAndDiscardError } from '../../../core/logger';
import { recordEvent } from '../../../core/telemetry';
import type { CommonEditorResource, Contact } from '../../../pages/editor/protocol';
import { textsOf } from '../../i18n';
import {
  CopyIcon,
  ExternalLinkIcon,
  fonts,
  HalcyonText,
  hideToast,
  showAlert,
  showToast,
  useTheme,
} from '../../kit';
import { requestsOfImages, takeIn } from '../attachments/insertFiles';
import type { ResourceUploadInfo } from '../attachments/NoteEditorResourceManager';
import { tellOfRefused } from '../attachments/refusedFiles';
import { copyLink } from '../bars/objects/objectEvents';
import type { Editor } from './Editor';
import { openAddress } from './links/links';
import type { HandlersOf } from './notifications';

const logger = createLogger('editor');
const text = textsOf('NoteEditor');

/** What the page asks the user. Each question is answered at most once, by its id. */
export const dialogs: HandlersOf<
  | 'showConfirmAlert'
  | 'showActionNotification'
  | 'showOptionsPopup'
  | 'showContactDialog'
  | 'showSourceUrlActions'
  | 'analytics'
> = {
  showConfirmAlert({ page }, { titleText, bodyText, confirmText, cancelText, confirmType, correlationId }) {
    const answer = (value: 'confirmed' | 'cancelled') => () =>
      page?.send('resolveAlert', correlationId, value);
    showAlert(
      titleText,
      bodyText,
      [
        {
          text: confirmText,
          style: confirmType === 'destructive' ? 'destructive' : 'default',
          onPress: answer('confirmed'),
        },
        { text: cancelText, style: 'cancel', onPress: answer('cancelled') },
      ],
      { cancelable: true, onDismiss: answer('cancelled') },
    );
  },
  showActionNotification({ page }, { messageText, actionText, correlationId }) {
    const press = () => {
      page?.send('resolveToast', correlationId, true);
      hideToast({ position: 'bottom' });
    };
    showToast({
      data: <ActionToast message={messageText} action={actionText} onPress={press} />,
      position: 'bottom',
    });
  },
  showOptionsPopup({ page, navigation }, { correlationId, options }) {
    const data = options.map(({ key, title }) => ({
      key,
      title,
      onDismissAfterPress: () => page?.send('resolveOptionsPopup', correlationId, key),
    }));
    navigation.navigate('ActionSheet', { sections: [{ key: 'options', data }] });
  },
  showContactDialog(editor, info) {
    const { correlationId } = info;
    const { noteID } = editor.state;
    // The page may have been loaded anew by the time that the contact is written.
    const answer = (contact?: Contact, photo?: CommonEditorResource) =>
      editor.page?.send('resolveContactDialog', correlationId, contact, photo);
    const { keep, forget } = editor.keepContact();
    let written = info.contact;
    const put = async (contact: Contact, before: Contact | undefined) => {
      const { page, session } = editor;
      if (!page) return editor.writeContact(contact, before);
      await page.askUntilGone('resolveContactDialog', correlationId, contact).then(
        () => session?.save(),
        () => editor.writeContact(contact, before),
      );
    };
    const write = (contact: Contact) => {
      void logAndDiscardError(put(contact, written).then(forget), 'A contact isn’t in its note yet');
      written = contact;
    };
    let edited: Contact | undefined;
    const writeEdited = () => edited && write(edited);
    editor.openForms.add(writeEdited);
    let isAnswered = false;
    const goOn = (): boolean => {
      if (isAnswered) return false;
      isAnswered = true;
      editor.openForms.delete(writeEdited);
      editor.page?.send('setActiveContent', editor.state.canEdit);
      return true;
    };
    editor.page?.send('setActiveContent', false);
    editor.navigation.navigate('ContactEditorScreenStack', {
      ...(noteID && { noteId: noteID }),
      info,
      onSubmit(contact, photo) {
        if (!goOn()) return;
        // The words don't wait for the photo, which takes its time.
        write(contact);
        const [file] = requestsOfImages(photo ? [photo] : []);
        if (file) void attachPhoto(editor, file, (picture) => answer(undefined, picture));
      },
      onEdit(contact) {
        edited = contact;
        // An empty one is no loss.
        if (written || Object.values(contact).some(({ length }) => length)) keep(contact, written);
        else void forget();
      },
      onCancel() {
        if (!goOn()) return;
        void forget();
        answer();
        editor.page?.send('setViewMode', false, true);
      },
    });
  },
  showSourceUrlActions(editor, { sourceUrl, sourceUrlHref }) {
    const copy = async () => {
      try {
        await copyLink(sourceUrlHref ?? '', sourceUrl);
        showToast({ data: text('noteEditorSourceUrlCopied'), position: 'top' });
      } catch (error) {
        logger.error('Failed to copy source url', error as Error);
      }
    };
    const data = [
      {
        key: 'open-source-url',
        title: text('noteEditorOpen'),
        image: ExternalLinkIcon,
        isDisabled: !sourceUrlHref,
        onDismissAfterPress: () => openAddress(editor, sourceUrlHref),
      },
      {
        key: 'copy-source-url',
        title: text('objectBarCopyURL'),
        image: CopyIcon,
        onPress: () => {
          void copy();
          return true;
        },
      },
    ];
    editor.navigation.navigate('ActionSheet', { sections: [{ key: 'action-sheet', title: '', data }] });
  },
  analytics: (_, event) => recordEvent(event),
};

/** Takes in the photo of a contact. If a link led away from the note meanwhile, it comes to the note's end. */
async function attachPhoto(
  editor: Editor,
  photo: ResourceUploadInfo,
  show: (photo: CommonEditorResource) => void,
): Promise<void> {
  const { noteID } = editor.state;
  if (!editor.page && noteID) return editor.attachAtEnd(noteID, [photo]);
  const end = editor.files.beginUpload();
  try {
    const { resources, refused, hasReachedLimit } = await takeIn(editor, [photo]);
    if (refused.length) {
      if (!hasReachedLimit) throw new Error('It was refused');
    } else if (editor.page) show(resources[0]!);
    else await editor.showAtEnd(await editor.whenMade(), resources);
  } catch (error) {
    logger.error('A contact lacks its photo:', toError(error));
    tellOfRefused([photo], 'filesRefused', () => void attachPhoto(editor, photo, show));
  } finally {
    end();
  }
}

function ActionToast({ message, action, onPress }: { message: string; action?: string; onPress(): void }) {
  const { toast } = useTheme();
  return (
    <View style={styles.toast}>
      <HalcyonText look="body" style={{ color: toast.color }}>
        {message}
      </HalcyonText>
      {action ? (
        <Pressable role="button" onPress={onPress} style={styles.action}>
          <HalcyonText look="body" style={[fonts.main.semiBold, { color: toast.color }]}>
            {action}
          </HalcyonText>
        </Pressable>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  toast: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center' },
  action: { marginLeft: 30, minHeight: 44, justifyContent: 'center' },
});
