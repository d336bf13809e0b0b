/*
 * Draws the row of text tools and turns taps into events for its owner. It changes no text itself.
 * Context records for the owner update a local copy of the state, itemsOf turns that into a list
 * of tools and dividers, and BarItem draws each tool. A tap sends the kind of the tool, and the
 * button lights up only when a later record says so. Scrolling the row asks for the open panel to
 * be closed.
 */
import { useMemo, useRef, useState } from 'react';
import { type GestureResponderEvent, Pressable, StyleSheet, View } from 'react-native';
import type { CommonEditorHighlight, ParagraphContext } from '../../../pages/editor/protocol';
import { type TextKey, textsOf } from '../../i18n';
import {
  Colors,
  corners,
  type IconComponent,
  LinkIcon,
  ListIcon,
  OrbletAnchor,
  OrbletLocation,
  space,
  type Theme,
  useTheme,
} from '../../kit';
import { type EnabledMap, emitItem, useParagraphContext, useRefreshedContext } from './events';
import { type Format, formats } from './formats';
import { useIsBarShort } from './heights';
import { FontColorIcon, FormattingIcon, HighlightIcon } from './icons';
import { FormattingBarItemKind as Kind } from './kinds';
import { Strip } from './Strip';

const text = textsOf('NoteEditor');
/** The least time between two requests to close the panels while the bar is being scrolled. */
const closeIntervalMs = 250;

export interface FormattingBarProps {
  owner: string;
  /**
   * Like the paragraph state and the two colours, this is only the starting value. Later changes
   * arrive as context records, not as props.
   */
  enabled?: EnabledMap;
  /** A tour is explaining the bar: it neither scrolls nor answers. */
  interactionsDisabled?: boolean;
  paragraphState?: Partial<ParagraphContext['state']>;
  highlight?: CommonEditorHighlight;
  fontColor?: string;
}

/**
 * The buttons that open a panel. They are announced with a popup instead of a pressed state, and
 * the surrounding area relies on this to keep the focus on them after Enter.
 */
const panels = new Set<Kind>([Kind.FormattingPanel, Kind.HighlightPanel, Kind.ColorPanel, Kind.ListPanel]);

interface Item {
  kind: Kind;
  /** Only for dividers: the item behind it. */
  next?: Kind;
  icon?: IconComponent;
  label?: TextKey<'NoteEditor'>;
  disabled?: boolean;
  /**
   * Undefined for tools that can't be on or off, which then get no pressed state at all.
   */
  contextStyleActive?: boolean;
  orbletLocation?: OrbletLocation;
}

/**
 * Falls back to one fixed colour for null, undefined and every value without a case of its own, so
 * callers always get a colour.
 */
export function highlightColorOf(
  { noteEditor }: Theme,
  highlight: CommonEditorHighlight | null | undefined,
): string {
  switch (highlight) {
    case 'yellow':
      return noteEditor.highlightYellowColor;
    case 'green':
      return noteEditor.highlightGreenColor;
    case 'blue':
      return noteEditor.highlightBlueColor;
    case 'purple':
      return noteEditor.highlightPurpleColor;
    case 'red':
      return noteEditor.highlightRedColor;
    case 'orange':
      return noteEditor.highlightOrangeColor;
    default:
      return Colors.ApricotDark;
  }
}

/**
 * All dividers have the same kind, so the item behind one supplies its React key.
 */
const dividerBefore = (next: Kind) => ({ kind: Kind.Divider, next });

/**
 * Works out the row from its arguments alone, in the order in which it is drawn. Outside code, a
 * long bar has 12 tools and 3 dividers, and a short one has 11 tools.
 */
function itemsOf(
  isShort: boolean,
  enabled: EnabledMap,
  state: Partial<ParagraphContext['state']>,
  list: string | undefined,
  isCode: boolean,
): Item[] {
  // Leaves isOn undefined when it isn't given, as for Indent and Outdent, and treats a missing
  // permission as disabled.
  const format = (kind: Kind & Format, isEnabled = false, isOn?: boolean): Item => ({
    kind,
    ...formats[kind],
    disabled: !isEnabled,
    contextStyleActive: isOn,
  });
  // Turns a missing state into false, so the button is still announced as one that can be switched
  // on.
  const toggle = (kind: Kind & Format, isEnabled?: boolean, isOn = false) => format(kind, isEnabled, isOn);
  // A short bar has one button for both kinds of list. It is disabled only when neither kind is
  // allowed. A to-do list doesn't light it up, because that has its own button in both layouts.
  const lists: Item[] = isShort
    ? [
        {
          kind: Kind.ListPanel,
          icon: ListIcon,
          label: 'formatBarLists',
          disabled: !enabled.insertunorderedlist && !enabled.insertorderedlist,
          contextStyleActive: list === 'ul' || list === 'ol',
        },
      ]
    : [
        toggle(Kind.UnorderedList, enabled.insertunorderedlist, list === 'ul'),
        toggle(Kind.OrderedList, enabled.insertorderedlist, list === 'ol'),
      ];
  return [
    // This is the only way to turn code into text again.
    ...(isCode ? [toggle(Kind.CodeBlock, true, true)] : []),
    {
      kind: Kind.FormattingPanel,
      icon: FormattingIcon,
      label: 'formattingPanelFormatting',
      disabled: !enabled.bold,
      orbletLocation: OrbletLocation.FormattingPanel,
    },
    toggle(Kind.TodoList, enabled.inserttodolist, list === 'todolist'),
    dividerBefore(Kind.Bold),
    toggle(Kind.Bold, enabled.bold, state.bold),
    toggle(Kind.Italic, enabled.italic, state.italic),
    toggle(Kind.Underline, enabled.underline, state.underline),
    {
      kind: Kind.HighlightPanel,
      icon: HighlightIcon,
      label: 'formattingPanelHighlight',
      disabled: !enabled.highlight,
    },
    dividerBefore(Kind.ColorPanel),
    {
      kind: Kind.ColorPanel,
      icon: FontColorIcon,
      label: 'formattingPanelFontColor',
      disabled: !enabled.forecolor,
    },
    ...lists,
    format(Kind.Outdent, enabled.outdent),
    format(Kind.Indent, enabled.indent),
    dividerBefore(Kind.Link),
    { kind: Kind.Link, icon: LinkIcon, label: 'formatBarTabLink', disabled: !enabled.createlink },
  ];
}

/** The tools for the text under the caret. It shows what the screen tells it and reports every tap. */
export function FormattingBar({
  owner,
  enabled,
  interactionsDisabled = false,
  paragraphState,
  highlight,
  fontColor,
}: FormattingBarProps) {
  const theme = useTheme();
  // The code state and the list have no prop to start from, so they wait for the first record.
  const [shown, setShown] = useState({
    enabled: enabled ?? {},
    state: paragraphState ?? {},
    list: undefined as string | undefined,
    highlight,
    fontColor,
    isCode: false,
  });
  useParagraphContext(owner, (record) => {
    const { enabled, context, highlight, fontColor, isCodeBlock: isCode = false } = record;
    // A record without permissions is ignored as a whole, colours included.
    if (!enabled) return;
    // A record without a context replaces the permissions and colours but keeps the old state and
    // list. One with an empty context switches everything off, as happens for code.
    setShown((old) => ({
      enabled,
      highlight,
      fontColor,
      isCode,
      state: context ? (context.state ?? {}) : old.state,
      list: context ? context.value?.insertunorderedlist : old.list,
    }));
  });
  useRefreshedContext(owner);

  const isShort = useIsBarShort();
  // The two colours are left out on purpose of the list: they change only the stripes, not the
  // tools.
  const items = useMemo(
    () => itemsOf(isShort, shown.enabled, shown.state, shown.list, shown.isCode),
    [isShort, shown.enabled, shown.state, shown.list, shown.isCode],
  );
  // A ref, because noting the time must not draw the bar again.
  const lastClose = useRef(0);
  // If the user looks for another tool, the panel isn't needed any more.
  const closePanel = () => {
    // With scroll events at 1000, 1100, 1200 and 1300 ms, the first and the last send a request.
    // The two between fall within 250 ms of the first and are dropped.
    const now = performance.now();
    if (now - lastClose.current < closeIntervalMs) return;
    lastClose.current = now;
    emitItem(owner, { kind: Kind.ClosePanel });
  };
  // A tool without a colour gets no stripe. Text in several colours is reported as 'mixed', which
  // can't be drawn as one colour.
  const colors: Partial<Record<Kind, string>> = {
    [Kind.HighlightPanel]: shown.highlight && highlightColorOf(theme, shown.highlight),
    [Kind.ColorPanel]: shown.fontColor && shown.fontColor !== 'mixed' ? shown.fontColor : undefined,
  };
  return (
    <Strip
      backgroundColor={theme.formattingBar.backgroundColor}
      isLocked={interactionsDisabled}
      onScroll={closePanel}
      contentStyle={styles.items}
    >
      {items.map((item) =>
        item.kind === Kind.Divider ? (
          <View
            key={`before ${item.next}`}
            style={[styles.divider, { backgroundColor: theme.formattingBar.borderColor }]}
          />
        ) : (
          <BarItem
            key={item.kind}
            item={item}
            color={colors[item.kind]}
            isLocked={interactionsDisabled}
            onPress={(touchX) => emitItem(owner, { kind: item.kind, touchX })}
          />
        ),
      )}
    </Strip>
  );
}

/**
 * Disabled is announced but not passed to Pressable as such, so the press handler has to check it
 * itself before it reports anything.
 */
function BarItem({
  item: { kind, icon: Icon, label, disabled = false, contextStyleActive, orbletLocation },
  color,
  isLocked,
  onPress,
}: {
  item: Item;
  /** The colour of the text at the caret, which is shown below the icon. */
  color?: string;
  isLocked: boolean;
  onPress(touchX: number): void;
}) {
  const { formattingBar } = useTheme();
  // Disabled goes before active: a tool that is on but can't be used now has the disabled colour.
  const tint = disabled
    ? formattingBar.disabledIconColor
    : contextStyleActive
      ? formattingBar.activeIconColor
      : formattingBar.iconColor;
  const drawing = Icon && <Icon color={tint} />;
  return (
    <Pressable
      role="button"
      aria-pressed={panels.has(kind) ? undefined : contextStyleActive}
      aria-haspopup={panels.has(kind) ? 'dialog' : undefined}
      aria-disabled={disabled}
      accessibilityLabel={label && text(label)}
      onPress={(event) => !disabled && onPress(touchOf(event))}
      style={[styles.cell, isLocked && styles.locked]}
    >
      <View
        style={[styles.chip, contextStyleActive && { backgroundColor: formattingBar.activeBackgroundColor }]}
      >
        {orbletLocation ? <OrbletAnchor orbletLocation={orbletLocation}>{drawing}</OrbletAnchor> : drawing}
        {color && !disabled ? <View style={[styles.color, { backgroundColor: color }]} /> : null}
      </View>
    </Pressable>
  );
}

/**
 * The position of the finger, from the left edge of the element that contains the bar. For a key, it is the middle of the
 * button.
 */
export function touchOf({ nativeEvent, currentTarget }: GestureResponderEvent): number {
  // For a button that starts at 100 and is 48 wide, a key press without a position gives 124.
  const { left, width } = (currentTarget as unknown as HTMLElement).getBoundingClientRect();
  return Math.round(nativeEvent.pageX || left + width / 2);
}

/** Before the first button. */
const firstInset = 6;

/**
 * The cell of 48 takes the touches, while the visible chip inside it measures 34, which leaves 7
 * on each side.
 */
const styles = StyleSheet.create({
  items: { alignItems: 'center', paddingStart: firstInset, paddingEnd: space.xl },
  divider: { width: 1, height: 30, marginEnd: space.xs },
  cell: { width: 48, height: 48, alignItems: 'center', justifyContent: 'center' },
  locked: { pointerEvents: 'none' },
  chip: {
    width: 34,
    height: 34,
    borderRadius: corners.thumbnail,
    alignItems: 'center',
    justifyContent: 'center',
  },
  color: { position: 'absolute', bottom: 2, width: 20, height: 3, borderRadius: corners.thumbnail },
});
