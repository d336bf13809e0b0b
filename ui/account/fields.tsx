/*
 * Provides the pieces from which sign-in screens are built: a title, a header bar, a text field, a
 * main button and a text link. Their accent and text colours come mainly from the theme's
 * `authentication` group, and their measures from the style sheet at the end. Apart from whether a
 * field has the focus they keep no state, so the screen that uses them owns the values, the busy
 * state and what a press does.
 */
import { type ReactNode, useState } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native';
import {
  barFontScale,
  barMargin,
  CtaButton,
  fonts,
  HalcyonText,
  HalcyonTextInput,
  type HalcyonTextInputProps,
  looks,
  space,
  useFontScale,
  useScreenTitleID,
  useTheme,
} from '../kit';

export function FormTitle({ children }: { children: ReactNode }) {
  const { authentication } = useTheme();
  return (
    <HalcyonText
      id={useScreenTitleID()}
      role="heading"
      style={[fonts.main.semiBold, styles.title, { color: authentication.headerTextColor }]}
    >
      {children}
    </HalcyonText>
  );
}

interface HeaderBarProps {
  title: string;
  left?: ReactNode;
  right?: ReactNode;
}
/**
 * Both ends are rendered even when they are empty, and each takes an equal share of the free
 * width. That keeps the title in the middle when only one side has a button. An empty title
 * renders no heading at all.
 */
export function LoginHeaderBar({ title, left, right }: HeaderBarProps) {
  const { authentication } = useTheme();
  return (
    <View style={styles.bar}>
      <View style={styles.barEnd}>{left}</View>
      {title ? (
        <HalcyonText
          role="heading"
          numberOfLines={1}
          maxFontSizeMultiplier={barFontScale}
          style={[fonts.main.semiBold, styles.barTitle, { color: authentication.headerTextColor }]}
        >
          {title}
        </HalcyonText>
      ) : null}
      <View style={[styles.barEnd, styles.barRight]}>{right}</View>
    </View>
  );
}

/** All that stands in the column of a sign-in screen, where the window has room for it. */
export const columnWidth = 311;
const buttonHeight = 44;
const fieldHeight = 44;
const fieldLineHeight = looks.body.lineHeight;
/** Keeps the focus when the form is sent, so that a mistake can be corrected at once. */
export function LoginField(props: HalcyonTextInputProps) {
  const { authentication } = useTheme();
  const [isFocused, setIsFocused] = useState(false);
  // Lets the field grow with the user's font size so that enlarged text isn't cut off. At a scale
  // of 1.5 the height is 44 plus half a body line. At 0.8 the difference is negative and
  // `Math.max` makes it 0, so the field stays at 44.
  const growth = Math.max(0, useFontScale() - 1) * fieldLineHeight;
  const lineColor = isFocused ? authentication.actionColor : authentication.textInputBottomLineColor;
  return (
    <View style={styles.fieldPlace}>
      <HalcyonTextInput
        autoCapitalize="none"
        autoCorrect={false}
        clearButtonMode="while-editing"
        submitBehavior="submit"
        placeholderTextColor={authentication.textPlaceholderColor}
        accessibilityLabel={props.placeholder}
        {...props}
        onFocus={(event) => {
          // These handlers stand after the spread of `props`, so a caller's handler can't replace
          // them and freeze the line's colour; it is called from here instead. The attributes
          // before the spread are mere defaults that a caller may override.
          setIsFocused(true);
          props.onFocus?.(event);
        }}
        onBlur={(event) => {
          setIsFocused(false);
          props.onBlur?.(event);
        }}
        style={[
          styles.field,
          { height: fieldHeight + growth },
          { color: authentication.textInputColor, borderBottomColor: lineColor },
          props.style,
        ]}
      />
    </View>
  );
}

interface MainButtonProps {
  label: string;
  disabled: boolean;
  /**
   * Makes the button ignore presses and show a spinner, without giving it the disabled look.
   */
  isBusy?: boolean;
  onPress(): void;
}
/** Keeps its colour while it is busy. If it became pale, the press would seem to have been ignored. */
export function MainButton({ label, disabled, isBusy, onPress }: MainButtonProps) {
  // While busy, `onPress` is withheld, so a second press can't send the form twice. Only
  // `disabled` changes the colours, and it sets full opacity so that the theme's own disabled
  // colour shows as it is. The spinner is hidden from screen readers because `aria-busy` on the
  // wrapper already tells them.
  const { authentication, list } = useTheme();
  return (
    <View style={styles.main} aria-busy={isBusy}>
      <CtaButton
        text={label}
        disabled={disabled}
        onPress={isBusy ? undefined : onPress}
        style={[
          styles.mainButton,
          disabled && { opacity: 1, backgroundColor: authentication.disabledLoginButton },
        ]}
        textStyle={disabled && { color: list.subtitleColor }}
      />
      {isBusy ? <ActivityIndicator aria-hidden size="small" color="white" style={styles.busy} /> : null}
    </View>
  );
}

/**
 * The link is only as wide as its label. Its padding and the equal negative margin cancel out, so
 * the label still lines up with the column while the area to press is larger.
 */
export function TextLink({
  label,
  disabled,
  onPress,
}: {
  label: string;
  disabled?: boolean;
  onPress(): void;
}) {
  const { authentication } = useTheme();
  return (
    <Pressable role="link" disabled={disabled} onPress={onPress} style={styles.link}>
      <HalcyonText look="body" style={{ color: authentication.actionColor }}>
        {label}
      </HalcyonText>
    </Pressable>
  );
}

/**
 * `busy` is taken out of the layout, so the label doesn't move when the spinner appears, and `end`
 * puts it on the side where the text ends, also in right-to-left languages.
 */
const styles = StyleSheet.create({
  title: { ...looks.name, marginBottom: space.sm },
  bar: { flexDirection: 'row', alignItems: 'center', minHeight: 56, paddingHorizontal: barMargin },
  barEnd: { flex: 1, alignItems: 'flex-start' },
  barRight: { alignItems: 'flex-end' },
  barTitle: { ...looks.heading, flexShrink: 1 },
  fieldPlace: { marginBottom: space.sm },
  field: { ...looks.body, borderBottomWidth: 1 },
  main: { marginTop: space.lg, justifyContent: 'center' },
  mainButton: { minHeight: buttonHeight },
  busy: { position: 'absolute', end: 16 },
  // Leave room for the focus ring, which would cover the first and last letters.
  link: {
    minHeight: 44,
    justifyContent: 'center',
    alignSelf: 'flex-start',
    padding: space.sm,
    marginHorizontal: -space.sm,
  },
});
