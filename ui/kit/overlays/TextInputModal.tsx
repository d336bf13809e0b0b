/*
 * Asks for a line of text in a modal dialog that follows the look of Android or iOS. The typed
 * text lives in this component's state; submitting hands it to the caller, and cancelling hands
 * over nothing. Both ways go through `answer`, which reports first and then puts the initial text
 * back. The dialog stays up until the caller sets `isVisible` to false.
 */
import { type ComponentProps, useRef, useState } from 'react';
import {
  Pressable,
  ScrollView,
  type StyleProp,
  StyleSheet,
  TouchableOpacity,
  useWindowDimensions,
  View,
  type ViewStyle,
} from 'react-native';
import { isAndroid } from '../../base/host';
import { onFirstTap } from '../../base/taps';
import { getLocale } from '../../i18n';
import { KitModal } from '../KitModal';
import { useKeyboardHeight } from '../keyboard';
import {
  HalcyonText,
  HalcyonTextInput,
  type HalcyonTextInputHandle,
  type HalcyonTextInputProps,
} from '../text';
import { fonts, looks, shadows, space, textAlignEnd, textAlignStart } from '../theme';
import { useTheme } from '../theme/ThemeProvider';

type ModalProps = ComponentProps<typeof KitModal>;
interface TextInputModalProps {
  isVisible: boolean;
  title?: string;
  message?: string;
  /** What the field starts with, and returns to after each submit or close. */
  initValueTextInput?: string;
  isPasswordInput?: boolean;
  /**
   * Spread after the password settings and the label, so it can override those. `value`,
   * `onChangeText`, `onSubmitEditing` and the ref come later and belong to the dialog: handlers of
   * the same name given here are not called. Its `style` is merged at the end of the field's own.
   */
  textInputProps?: HalcyonTextInputProps;
  cancelText: string;
  submitText: string;
  onSubmitInput: (text: string) => void;
  onCloseDialog: () => void;
  /**
   * A name that starts with "slide" slides, and any other fades: "slideInUp" becomes "slide",
   * "zoomIn" becomes "fade".
   */
  animationIn?: string;
  animationOut?: string;
  supportedOrientations?: ModalProps['supportedOrientations'];
  presentationStyle?: ModalProps['presentationStyle'];
  modalStyle?: StyleProp<ViewStyle>;
  dialogStyle?: StyleProp<ViewStyle>;
}

/** The platform's modal has only two animations, so every name is turned into one of them. */
const motion = (name: string) => (name.startsWith('slide') ? 'slide' : 'fade');

/** Asks for one line of text. It doesn't hide itself: the caller does, in its handlers. */
export function TextInputModal({
  isVisible,
  title = '',
  message,
  initValueTextInput = '',
  isPasswordInput,
  textInputProps,
  cancelText,
  submitText,
  onSubmitInput,
  onCloseDialog,
  animationIn = 'fadeIn',
  animationOut = 'fadeOut',
  supportedOrientations = ['portrait', 'landscape'],
  presentationStyle = 'overFullScreen',
  modalStyle,
  dialogStyle,
}: TextInputModalProps) {
  const { noteEditor, modalBackgroundColor, alert, list, primaryColor } = useTheme();
  // The initial value is read at the first render. If the prop changes later, the field takes it
  // over at the next submit or close, not before.
  const [text, setText] = useState(initValueTextInput);
  const input = useRef<HalcyonTextInputHandle>(null);
  const android = isAndroid();
  // While the keyboard is up, its height is the padding below the dialog, which centres it in the
  // room that is left. Otherwise iOS pads by 15% of the window: 120 of 800, which lifts the
  // centred dialog by 60.
  const keyboard = useKeyboardHeight();
  const window = useWindowDimensions();

  // The second tap of a double tap would answer again, with the initial text.
  const answer = onFirstTap((report: () => void) => {
    report();
    setText(initValueTextInput);
  });
  // Passes the text of the current render, so resetting the field afterwards doesn't alter what
  // the caller receives.
  const submit = () => answer(() => onSubmitInput(text));
  // Shared by the cancel button, the backdrop and the platform's own close request, so all of them
  // also reset the text.
  const close = () => answer(onCloseDialog);
  // Keeps the keyboard from correcting or capitalising a password, which the user couldn't notice
  // behind the mask.
  const masked: HalcyonTextInputProps = { secureTextEntry: true, autoCorrect: false, autoCapitalize: 'none' };
  // Android labels are put in capitals by the rules of the app's locale: in Turkish "i" becomes
  // "İ", not "I".
  const button = (label: string, onPress: () => void) => (
    <TouchableOpacity role="button" onPress={onPress} style={styles.button}>
      <HalcyonText
        style={[
          android ? fonts.main.bold : fonts.main.regular,
          { ...looks.body, textAlign: textAlignEnd, color: primaryColor },
        ]}
      >
        {android ? label.toLocaleUpperCase(getLocale()) : label}
      </HalcyonText>
    </TouchableOpacity>
  );
  // Used by the title and the message alike, and carries their colour as well as the alignment.
  const align = { textAlign: android ? textAlignStart : 'center', color: noteEditor.formTextColor } as const;
  return (
    <KitModal
      accessibilityLabel={title || message}
      transparent
      visible={isVisible}
      animationType={motion(isVisible ? animationIn : animationOut)}
      supportedOrientations={supportedOrientations}
      presentationStyle={presentationStyle}
      onRequestClose={close}
      onShow={() => {
        // `autoFocus` may have given the field the focus before the modal was on screen. Focusing
        // it again would then change nothing, so the focus is dropped first to make the next call
        // count, which brings up the keyboard.
        input.current?.blur();
        input.current?.focus();
      }}
    >
      <Pressable
        testID="dialog-backdrop"
        aria-hidden
        tabIndex={-1}
        onPress={close}
        style={StyleSheet.absoluteFill}
      />
      <View
        style={[
          styles.place,
          { backgroundColor: modalBackgroundColor },
          { paddingBottom: keyboard || (android ? 0 : window.height * 0.15) },
          modalStyle,
        ]}
      >
        <View
          style={[
            styles.dialog,
            { backgroundColor: alert.backgroundColor, borderWidth: 1, borderColor: list.dividerColor },
            android ? styles.android : styles.ios,
            dialogStyle,
          ]}
        >
          <ScrollView style={styles.texts} contentContainerStyle={{ gap: space.md }}>
            {title ? (
              <HalcyonText
                role="heading"
                style={[fonts.main.semiBold, align, { fontSize: android ? 20 : 18 }]}
              >
                {title}
              </HalcyonText>
            ) : null}
            {message ? <HalcyonText style={[align, { ...looks.body }]}>{message}</HalcyonText> : null}
          </ScrollView>
          <HalcyonTextInput
            disableFullscreenUI
            autoFocus
            placeholderTextColor={noteEditor.formTextInputPlaceholderColor}
            accessibilityLabel={title || message}
            {...(isPasswordInput ? masked : null)}
            {...textInputProps}
            ref={input}
            value={text}
            onChangeText={setText}
            onSubmitEditing={submit}
            underlineColorAndroid="transparent"
            style={[
              styles.input,
              { color: noteEditor.formTextInputColor },
              { borderBottomColor: noteEditor.formDividerColor, borderBottomWidth: android ? 2 : 1 },
              textInputProps?.style,
            ]}
          />
          <View
            style={[
              styles.buttons,
              android
                ? { justifyContent: 'flex-end' }
                : { justifyContent: 'space-between', marginEnd: '10%', marginStart: '10%' },
            ]}
          >
            {button(cancelText, close)}
            {button(submitText, submit)}
          </View>
        </View>
      </View>
    </KitModal>
  );
}

/**
 * `place` covers the whole window above the backdrop, and `box-none` lets taps beside the dialog
 * through to it; without that they wouldn't close the dialog. The negative end margin of `buttons`
 * makes up for the padding inside a button, so on Android the last label lines up with the edge of
 * the field. iOS replaces it with 10% on both sides. `flexWrap` moves a long label to a second row
 * instead of squeezing it.
 */
const styles = StyleSheet.create({
  place: {
    flex: 1,
    justifyContent: 'center',
    alignItems: 'center',
    paddingHorizontal: 30,
    pointerEvents: 'box-none',
  },
  dialog: {
    width: '100%',
    maxWidth: 400,
    maxHeight: '96%',
    paddingTop: 22,
    paddingHorizontal: space.xl,
    paddingBottom: 10,
    gap: space.md,
  },
  /** A long message scrolls; the field and the buttons stay in sight. */
  texts: { flexGrow: 0, flexShrink: 1 },
  ios: { minWidth: 300, borderRadius: 10 },
  android: { minWidth: 280, borderRadius: 5, ...shadows.high },
  input: { ...looks.body, height: 44, paddingHorizontal: 0 },
  buttons: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    columnGap: space.sm,
    marginEnd: -space.md,
    marginTop: 6,
  },
  button: {
    maxWidth: '100%',
    minWidth: 64,
    minHeight: 44,
    paddingHorizontal: space.md,
    justifyContent: 'center',
    alignItems: 'center',
  },
});
