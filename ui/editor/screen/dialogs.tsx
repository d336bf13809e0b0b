/*
 * Turns requests from the editor page into native alerts, toasts, action sheets and screens. A
 * handler gets the editor and the request's payload, shows something and doesn't wait for the
 * user. The answer travels back later through `page.send`, with the `correlationId` that came with
 * the question. No state is kept between requests: the callbacks hold the page and the id
 * themselves. The source link's actions and the telemetry events send no answer.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import { createLogger } from '../../../core/logger';
import { recordEvent } from '../../../core/telemetry';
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
import { copyLink } from '../bars/objects/objectEvents';
import { showContactDialog } from './contactDialog';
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
    // Builds a callback for later and sends nothing yet. Both buttons and a dismissal lead here,
    // and dismissing counts as 'cancelled', so the page isn't left waiting for a choice.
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
    // The only answer is `true`, sent on a press. If the toast goes away by itself, nothing is
    // sent from here. The position must be the one used for showing the toast below.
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
      // The chosen option's own key is the answer: pressing the one with key 'a' sends 'a' with
      // the question's id. Closing the sheet without a choice sends nothing from here.
      onDismissAfterPress: () => page?.send('resolveOptionsPopup', correlationId, key),
    }));
    navigation.navigate('ActionSheet', { sections: [{ key: 'options', data }] });
  },
  showContactDialog,
  showSourceUrlActions(editor, { sourceUrl, sourceUrlHref }) {
    const copy = async () => {
      try {
        // Without an href, the visible address can still be copied, with an empty string as the
        // link, while the entry for opening it is disabled.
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

/**
 * Without an `action` there is just the message and nothing to press. `marginStart` keeps the gap
 * on the correct side in right-to-left languages too.
 */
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

/** Between a toast's text and its button. */
const actionGap = 30;

const styles = StyleSheet.create({
  toast: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center' },
  action: { marginStart: actionGap, minHeight: 44, justifyContent: 'center' },
});
