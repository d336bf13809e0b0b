/*
 * Draws one entry of a settings screen, and the header that stands above a group of them. Which
 * kind of row it is follows from the props alone: the same content is wrapped in a pressable with
 * a fitting role, or left bare when it holds an editable field. The row keeps no state: presses
 * and typed text go to the owner with the row's id, and the owner hands down new values. With
 * large type the chosen option moves from the end of the row to below the texts.
 */
import { memo, type ReactElement } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { HalcyonSwitch } from '../controls/HalcyonSwitch';
import { GrowingIcons, useFontScale, useIsTypeLarge } from '../environment';
import { ArrowRightIcon, CheckIcon } from '../icons';
import { BreakableAddress, HalcyonText, HalcyonTextInput } from '../text';
import { fonts, looks, space, textAlignEnd, textAlignStart } from '../theme';
import { useTheme } from '../theme/ThemeProvider';
import { Band } from './Band';

interface SettingsRowProps {
  /**
   * Handed back with each press and each change of text, so one function can serve many rows and
   * stay the same between draws.
   */
  id?: string;
  text?: string;
  onPress?: (id?: string) => void;
  /**
   * Keep the same element between draws where you can: the memo compares props by identity, so a
   * new one draws the row again.
   */
  icon?: ReactElement;
  subText?: string;
  selectedOption?: string;
  showRightArrow?: boolean;
  /**
   * Leaving it out and passing false differ: undefined makes the row a button, false an unchecked
   * radio.
   */
  isSelected?: boolean;
  isSwitch?: boolean;
  isSwitchSelected?: boolean;
  /**
   * Stops presses, or editing in a field, and dims the icon, the texts, the option and the arrow.
   * The check mark keeps its full colour.
   */
  isDisabled?: boolean;
  /** Given, even empty, it makes the row an editable field with `text` as its placeholder. */
  inputText?: string;
  onInputTextChange?: (id: string | undefined, text: string) => void;
  showDividerAbove?: boolean;
  showDividerBelow?: boolean;
}

/** A plain entry, a choice with its current option, a checkable option, a switch or a field. */
export const SettingsRow = memo(function SettingsRow({
  id,
  text,
  onPress,
  icon,
  subText,
  selectedOption,
  showRightArrow,
  isSelected,
  isSwitch,
  isSwitchSelected = false,
  isDisabled,
  inputText,
  onInputTextChange,
  showDividerAbove,
  showDividerBelow = true,
}: SettingsRowProps) {
  const { list, selectionColor } = useTheme();
  // Needed where there is a subtext: the right part is then at least one title line high. At a
  // scale of 2 the line height in that sum doubles, while the space above and below it stays.
  const fontScale = useFontScale();
  const isLarge = useIsTypeLarge();
  const dimmed = isDisabled && { opacity: 0.5 };
  // It is set on the body, not on the whole row, so the line starts after the icon.
  const divider = showDividerBelow && { borderBottomWidth: 1, borderBottomColor: list.dividerColor };
  // An empty `inputText` counts, an empty `text` doesn't: without a placeholder the row stays
  // pressable and the input text isn't shown.
  const isField = !!text && inputText !== undefined;
  // With large type an option alone needs no right part, since it stands below the texts. An empty
  // option can't end up as a child here, because the last operand is a flag or undefined.
  const hasRightPart = (selectedOption && !isLarge) || showRightArrow || isSelected || isSwitch;
  // Built once and placed at one of two spots, depending on the type size. The end margin of 8
  // goes when an arrow follows.
  const option = selectedOption ? (
    <HalcyonText
      numberOfLines={3}
      style={[
        styles.option,
        { color: list.subtitleColor },
        isLarge ? styles.optionBelow : { marginEnd: showRightArrow ? 0 : 8 },
        dimmed,
      ]}
    >
      <BreakableAddress>{selectedOption}</BreakableAddress>
    </HalcyonText>
  ) : null;
  // Without a subtext the row is at least 50 high and its right part is centred. With one, the
  // right part stays level with the title instead of sinking to the middle of all lines.
  const content = (
    <GrowingIcons>
      {showDividerAbove && <Band />}
      <View style={[styles.row, !subText && styles.plain]}>
        {icon && <View style={[styles.icon, dimmed]}>{icon}</View>}
        <View style={[styles.body, divider]}>
          <View style={[styles.texts, option && !subText && !isLarge && styles.wholeText]}>
            {isField ? (
              <HalcyonTextInput
                placeholder={text}
                value={inputText}
                onChangeText={(changed) => onInputTextChange?.(id, changed)}
                keyboardType="url"
                returnKeyType="done"
                autoCapitalize="none"
                autoCorrect={false}
                autoFocus={false}
                editable={!isDisabled}
                disableFullscreenUI
                style={[styles.title, styles.field, { color: list.titleColor }, dimmed]}
              />
            ) : text ? (
              <HalcyonText
                numberOfLines={isLarge ? 4 : 2}
                style={[styles.title, isSelected && fonts.main.semiBold, { color: list.titleColor }, dimmed]}
              >
                {text}
              </HalcyonText>
            ) : null}
            {subText ? (
              <HalcyonText
                style={[
                  styles.subText,
                  text ? styles.underTitle : null,
                  { color: list.subtitleColor },
                  dimmed,
                ]}
              >
                {subText}
              </HalcyonText>
            ) : null}
            {isLarge && option}
          </View>
          {hasRightPart && (
            <View
              style={[
                styles.right,
                subText && [styles.besideLines, { minHeight: firstLineHeight(fontScale) }],
              ]}
            >
              {!isLarge && option}
              {showRightArrow && <ArrowRightIcon color={list.subtitleColor} style={dimmed || undefined} />}
              {isSelected && <CheckIcon color={selectionColor} />}
              {isSwitch && (
                <View style={{ pointerEvents: 'none' }} aria-hidden {...({ inert: true } as object)}>
                  <HalcyonSwitch value={isSwitchSelected} disabled={isDisabled} />
                </View>
              )}
            </View>
          )}
        </View>
      </View>
    </GrowingIcons>
  );
  // A field takes its own touches, and is no part of a button.
  if (isField) return <View>{content}</View>;
  // A switch wins over a radio when both are given. The drawn switch is inert and hidden from
  // screen readers, so the whole row is the one control, and its checked state is told here.
  return (
    <Pressable
      role={isSwitch ? 'switch' : isSelected === undefined ? 'button' : 'radio'}
      aria-checked={isSwitch ? isSwitchSelected : isSelected}
      disabled={isDisabled}
      onPress={() => onPress?.(id)}
      style={({ pressed }) => pressed && { backgroundColor: list.highlightColor }}
    >
      {content}
    </Pressable>
  );
});

/** A section's header, in inverted colours. */
export const SettingsHeader = memo(function SettingsHeader({ text }: { text?: string }) {
  // Read before the early return, since hooks must run in the same order on each draw, with or
  // without a text.
  const { textColor, bgPrimaryColor } = useTheme();
  if (!text) return null;
  return (
    <View style={{ backgroundColor: textColor, paddingHorizontal: space.lg, paddingVertical: 6 }}>
      <HalcyonText role="heading" look="title" style={[fonts.main.semiBold, { color: bgPrimaryColor }]}>
        {text}
      </HalcyonText>
    </View>
  );
});

/** With the room above and below it. What stands at the row's end is level with this line. */
const firstLineHeight = (fontScale: number) => looks.name.lineHeight * fontScale + 2 * space.md;

/**
 * Where two of these meet on one element, the later one wins. That is how `field` turns the
 * title's vertical margin into padding of the same size, so that the input itself fills the
 * height, and how `underTitle` draws the subtext closer to the title.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'stretch', paddingStart: space.lg },
  plain: { minHeight: 50 },
  icon: { minWidth: 24, marginEnd: space.lg, justifyContent: 'center', alignItems: 'center' },
  // The line under it runs to the edge, as in every list.
  body: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: space.md, paddingEnd: space.lg },
  texts: { flex: 1, justifyContent: 'center' },
  // The chosen value gets all the room that the name leaves.
  wholeText: { flexGrow: 1, flexShrink: 0, flexBasis: 'auto', maxWidth: '60%' },
  title: { ...looks.name, marginVertical: space.md },
  field: { marginVertical: 0, paddingVertical: space.md },
  subText: { fontSize: 15, lineHeight: 20, marginVertical: space.md },
  underTitle: { marginTop: -space.sm },
  right: {
    minWidth: 50,
    flexShrink: 1,
    // If the name can't grow any further, the free room goes before the value, not after it.
    marginStart: 'auto',
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'flex-end',
  },
  besideLines: { alignSelf: 'flex-start', maxWidth: '55%' },
  // Beside a long name there may be less room than its longest word needs.
  option: {
    ...looks.name,
    flexShrink: 1,
    marginVertical: space.md,
    textAlign: textAlignEnd,
    ...({ hyphens: 'auto' } as object),
  },
  optionBelow: { marginTop: -space.sm, marginBottom: space.md, textAlign: textAlignStart },
});
