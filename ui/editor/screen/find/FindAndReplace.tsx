/*
 * Shows the search panel of the open note: a field for the wanted text, a count with steps to the
 * previous and next match and, once expanded, a second field with the buttons for replacing.
 * FindAndReplace holds the texts and the case switch, while the matches arrive from outside as
 * results. Each change of the wanted text therefore goes out through onFind, and the count follows
 * later. The measured width of the panel, together with the vertical size class, decides whether
 * the two fields stand side by side. The smaller components keep none of the texts and report
 * through callbacks.
 */
import { CaseSensitive } from 'lucide-react-native';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { type LayoutChangeEvent, Pressable, StyleSheet, View } from 'react-native';
import type { FindOptions, FindResults } from '../../../../pages/editor/protocol';
import { textsOf } from '../../../i18n';
import {
  ArrowDownIcon,
  ArrowLeftIcon,
  ArrowRightIcon,
  ArrowUpIcon,
  barFontScale,
  corners,
  HalcyonText,
  HalcyonTextInput,
  type HalcyonTextInputHandle,
  type HalcyonTextInputProps,
  icon,
  looks,
  space,
  useBarScale,
  useCloseHandler,
  useKeyboardVisible,
  useLatest,
  useTheme,
  useTraitCollection,
} from '../../../kit';

const text = textsOf('FindAndReplace');
/**
 * Since the panel never gets wider than this, widthForTwo can only be reached while the bar scale
 * stays below about 1.28 (600 / 470).
 */
const maxWidth = 600;
/** In a narrower panel, two fields side by side would push the buttons to a second line, and save no height. */
const widthForTwo = 470;
const MatchCaseIcon = icon(CaseSensitive);

interface Props {
  /** What the find field begins with. */
  value?: string;
  /**
   * Hides everything about replacing, even if the panel was expanded before the note became
   * read-only.
   */
  readOnly: boolean;
  results: FindResults;
  onFind(text: string, options: FindOptions): void;
  onFindPrev(): void;
  onFindNext(): void;
  onReplace(replacement: string, all: boolean): void;
  onDismiss(): void;
}

/** Takes the place of the editor's header during a search in the note. */
export function FindAndReplace(props: Props) {
  const { value = '', readOnly, results, onFind, onFindPrev, onFindNext, onReplace, onDismiss } = props;
  const { total, readwrite, index } = results;
  /** The note may be narrower than the window, since it can be beside a list. */
  const [width, setWidth] = useState(0);
  // The width is 0 until the first layout, so the panel starts in its narrow form. The threshold
  // grows with the text: at a scale of 1.2, two fields need 564.
  const isWide = width >= widthForTwo * useBarScale();
  // Side by side saves a line, which matters only where height is scarce. A wide panel with enough
  // height still stacks its fields.
  const isFlat = useTraitCollection().isVerticalSizeCompact && isWide;
  const [isExpanded, setIsExpanded] = useState(false);
  // Takes the value only when the panel appears. A later change of the prop doesn't overwrite what
  // was typed.
  const [wanted, setWanted] = useState(value);
  const [replacement, setReplacement] = useState('');
  const [matchCase, setMatchCase] = useState(false);
  useCloseHandler(true, onDismiss);

  // Searches once as the panel appears, although nothing was typed yet. EditorFind.open() sends
  // its words to the page without remembering them, so this call is also what gives EditorFind the
  // wanted text that found() compares. The callback is read through a ref, so that a new onFind or
  // a typed letter doesn't repeat the forced search.
  const search = useLatest(() => onFind(wanted, { matchCase, forceFind: true }));
  useEffect(() => search.current(), [search]);

  // Replacing a text by itself is pointless. The comparison is exact: for “plum”, the replacement
  // “plum” is refused, but “Plum” is accepted even while case is ignored. An empty replacement is
  // accepted too, as long as something is wanted.
  const canReplace = readwrite > 0 && wanted !== replacement;
  const replaceInput = useRef<HalcyonTextInputHandle>(null);
  /** Moves the focus to the field for the replacement. If that has just appeared, it has the focus already. */
  const goOn = () => {
    // Without a wanted text, or in a read-only note, there is no field to go to, and Tab keeps its
    // usual effect.
    if (!wanted || readOnly) return false;
    setIsExpanded(true);
    replaceInput.current?.focus();
    return true;
  };
  // Made once and placed in either of the layouts below.
  const findField = (
    <FindTextInput
      findText={wanted}
      matchCase={matchCase}
      onFindTextChanged={(next) => {
        // The new text is handed on directly, because wanted still holds the old one until the
        // next render.
        setWanted(next);
        onFind(next, { matchCase });
      }}
      onMatchCaseChanged={(on) => {
        // As above, matchCase is still the old value here, so the search gets the new one from the
        // argument.
        setMatchCase(on);
        onFind(wanted, { matchCase: on });
      }}
      onEnter={onFindNext}
      onTab={goOn}
    />
  );
  // The index counts from zero: index 0 of 3 matches shows as 1 of 3. Without matches the label
  // shows 0 of 0 rather than 1 of 0.
  const steps = wanted ? (
    <View style={styles.row}>
      <NavigationButton direction="Prev" hasResults={total > 0} onNavigate={onFindPrev} />
      <HalcyonText maxFontSizeMultiplier={barFontScale} look="detail" role="status" style={styles.count}>
        {text('currentOfTotalLabel', { CURRENT: total ? index + 1 : 0, TOTAL: total })}
      </HalcyonText>
      <NavigationButton direction="Next" hasResults={total > 0} onNavigate={onFindNext} />
    </View>
  ) : null;
  const cancel = <TextButton onPress={onDismiss}>{text('cancelButtonLabel')}</TextButton>;
  // Offers to expand only when goOn would also do so: with a wanted text, in a note that can be
  // changed.
  const more =
    wanted && !readOnly ? (
      <MoreOptionsButton moreOptions={isExpanded} onMoreOptionsChange={() => setIsExpanded(!isExpanded)} />
    ) : null;
  const measure = ({ nativeEvent }: LayoutChangeEvent) => setWidth(nativeEvent.layout.width);

  // The find field sits deeper in the expanded layout, so React mounts it anew when the panel
  // expands or collapses. The texts and the switch survive because they are state of
  // FindAndReplace and not of the field.
  if (!isExpanded || readOnly)
    return (
      <View onLayout={measure} style={styles.panel}>
        <View style={styles.columns}>
          <View style={styles.fields}>{findField}</View>
          <View style={styles.side}>{cancel}</View>
        </View>
        <View style={[styles.row, styles.controls]}>
          {steps}
          <View style={{ flex: 1 }} />
          {more}
        </View>
      </View>
    );
  // Enter replaces a single match, like the first button. It has to check canReplace itself, since
  // disabling the buttons doesn't stop the key.
  const replaceField = (
    <Input
      ref={replaceInput}
      value={replacement}
      onChangeText={setReplacement}
      onEnter={() => canReplace && onReplace(replacement, false)}
      placeholder={text('replaceWithTextInputPlaceholder')}
    />
  );
  // The empty view takes up the free space and so pushes the two buttons to the end of the line.
  const controls = (
    <View style={[styles.row, styles.controls]}>
      {steps}
      <View style={{ flex: 1 }} />
      <TextButton disabled={!canReplace} onPress={() => onReplace(replacement, false)}>
        {text('replaceButtonLabel')}
      </TextButton>
      <TextButton disabled={!canReplace} onPress={() => onReplace(replacement, true)}>
        {text('replaceAllButtonLabel')}
      </TextButton>
    </View>
  );
  // Flat and stacked differ only in the styles around the fields, not in their nesting. Turning
  // the device therefore keeps both fields mounted, and only the controls change their place.
  return (
    <View onLayout={measure} style={styles.panel}>
      <View style={styles.columns}>
        <View style={styles.fields}>
          <View style={isFlat ? styles.sideBySide : styles.stacked}>
            <View style={isFlat && styles.half}>{findField}</View>
            <View style={isFlat && styles.half}>{replaceField}</View>
          </View>
          {isFlat ? controls : null}
        </View>
        <View style={styles.side}>
          {cancel}
          {more}
        </View>
      </View>
      {isFlat ? null : controls}
    </View>
  );
}

/**
 * onEnter is only called while no on-screen keyboard is up.
 */
interface InputProps extends HalcyonTextInputProps {
  onEnter(): void;
}
/**
 * The style is taken out of the props so that it adds to the common one. The remaining props come
 * after the defaults and can override them.
 */
function Input({ style, onEnter, ...props }: InputProps) {
  const { noteEditor, notelist } = useTheme();
  // With an on-screen keyboard, the return key closes it, so that the match is visible.
  const isSoftKeyboardUp = useKeyboardVisible();
  // With a hardware keyboard, blurOnSubmit is off, so that the focus stays and Enter can be
  // pressed again for the next match. The placeholder also serves as the label, since the field
  // has no visible one.
  return (
    <HalcyonTextInput
      {...(!isSoftKeyboardUp && { blurOnSubmit: false, onSubmitEditing: onEnter })}
      autoFocus
      autoCapitalize="none"
      autoComplete="off"
      autoCorrect={false}
      enablesReturnKeyAutomatically
      disableFullscreenUI
      maxFontSizeMultiplier={barFontScale}
      accessibilityLabel={props.placeholder}
      placeholderTextColor={noteEditor.formTextInputPlaceholderColor}
      {...props}
      style={[
        styles.input,
        { color: noteEditor.formTextInputColor, backgroundColor: notelist.tagBackgroundColor },
        style,
      ]}
    />
  );
}

interface FindTextInputProps {
  findText: string;
  matchCase: boolean;
  onFindTextChanged(text: string): void;
  onMatchCaseChanged(on: boolean): void;
  onEnter(): void;
  /** Returns false if the key should move the focus as usual. */
  onTab(): boolean;
}
function FindTextInput(props: FindTextInputProps) {
  const { findText, matchCase, onFindTextChanged, onMatchCaseChanged, onEnter, onTab } = props;
  const { primaryColor, iconTintColor } = useTheme();
  return (
    <View>
      <Input
        value={findText}
        onChangeText={onFindTextChanged}
        onEnter={onEnter}
        onKeyPress={(event) => {
          // The type for key events in React Native lacks shiftKey, which the DOM event has on the
          // web. Where it is missing, it counts as not pressed. onTab() is asked last because it
          // already moves the focus: Shift+Tab must not trigger it, and the default is only
          // prevented if it returned true.
          const { key, shiftKey } = event.nativeEvent as unknown as KeyboardEvent;
          if (key === 'Tab' && !shiftKey && onTab()) event.preventDefault();
        }}
        placeholder={text('findTextInputPlaceholder')}
        style={styles.withToggle}
      />
      <Pressable
        role="switch"
        aria-checked={matchCase}
        accessibilityLabel={text('matchCaseLabel')}
        style={styles.toggle}
        onPress={() => onMatchCaseChanged(!matchCase)}
      >
        <MatchCaseIcon color={matchCase ? primaryColor : iconTintColor} />
      </Pressable>
    </View>
  );
}

/**
 * The colour has to follow disabled explicitly, as the Pressable doesn't change the text within
 * it.
 */
function TextButton(props: { onPress(): void; disabled?: boolean; children: string }) {
  const { onPress, disabled = false, children } = props;
  const { primaryColor, formattingBar } = useTheme();
  return (
    <Pressable role="button" disabled={disabled} onPress={onPress} style={styles.textButton}>
      <HalcyonText
        maxFontSizeMultiplier={barFontScale}
        look="name"
        style={{ color: disabled ? formattingBar.disabledIconColor : primaryColor }}
      >
        {children}
      </HalcyonText>
    </Pressable>
  );
}

/**
 * While expanded, only the arrow is left, to save width beside the fields. The accessibility label
 * stays, so the button keeps its name.
 */
function MoreOptionsButton(props: { moreOptions: boolean; onMoreOptionsChange(): void }) {
  const { moreOptions, onMoreOptionsChange } = props;
  const { primaryColor } = useTheme();
  const Arrow = moreOptions ? ArrowUpIcon : ArrowDownIcon;
  return (
    <Pressable
      role="button"
      aria-expanded={moreOptions}
      accessibilityLabel={text('moreOptionsLabel')}
      onPress={onMoreOptionsChange}
      style={styles.textButton}
    >
      {moreOptions ? null : (
        <HalcyonText maxFontSizeMultiplier={barFontScale} look="name" style={{ color: primaryColor }}>
          {text('moreOptionsLabel')}
        </HalcyonText>
      )}
      <Arrow size={20} color={primaryColor} />
    </Pressable>
  );
}

interface NavigationButtonProps {
  direction: 'Next' | 'Prev';
  hasResults: boolean;
  onNavigate(): void;
}
/**
 * Without results the button stays in place, faded and disabled, so that the count beside it
 * doesn't move.
 */
function NavigationButton({ direction, hasResults, onNavigate }: NavigationButtonProps): ReactNode {
  const { iconTintColor } = useTheme();
  const Arrow = direction === 'Next' ? ArrowRightIcon : ArrowLeftIcon;
  return (
    <Pressable
      role="button"
      accessibilityLabel={text(direction === 'Next' ? 'nextMatchLabel' : 'previousMatchLabel')}
      disabled={!hasResults}
      onPress={onNavigate}
      style={[styles.step, !hasResults && { opacity: 0.5 }]}
    >
      <Arrow color={iconTintColor} />
    </Pressable>
  );
}

const fieldGap = 2;
/** The buttons are higher than the field. Moving them up by this aligns the texts. */
const buttonOverhang = 2;
/**
 * Serves both as the width of the switch and as the padding of the field, so that long texts end
 * before the icon instead of running beneath it.
 */
const toggleWidth = 45;

/**
 * Some sizes depend on each other. The field and its switch are 40 high and the buttons 44, and
 * half of that difference is buttonOverhang. Whoever changes one height has to adapt the others.
 */
const styles = StyleSheet.create({
  panel: {
    alignSelf: 'center',
    width: '100%',
    maxWidth,
    paddingVertical: space.sm,
    paddingStart: space.lg,
    paddingEnd: space.sm,
  },
  columns: { flexDirection: 'row', gap: space.sm },
  fields: { flex: 1, gap: fieldGap },
  side: { alignItems: 'flex-end', marginTop: -buttonOverhang },
  stacked: { gap: space.sm },
  sideBySide: { flexDirection: 'row', gap: space.sm },
  half: { flex: 1 },
  row: { flexDirection: 'row', alignItems: 'center' },
  controls: { flexWrap: 'wrap', justifyContent: 'flex-end' },
  count: { minWidth: 64, textAlign: 'center' },
  step: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
  input: {
    height: 40,
    borderRadius: corners.card,
    paddingHorizontal: space.md,
    fontSize: looks.body.fontSize,
  },
  withToggle: { paddingEnd: toggleWidth },
  toggle: {
    position: 'absolute',
    end: 0,
    width: toggleWidth,
    height: 40,
    alignItems: 'center',
    justifyContent: 'center',
  },
  textButton: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    paddingHorizontal: space.sm,
  },
});
