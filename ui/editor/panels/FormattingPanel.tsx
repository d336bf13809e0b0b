/*
 * Gathers the formatting of a text in one panel: two rows that lead to further panels, and groups
 * of buttons for the rest. What it shows comes from one state, filled from the props at first and
 * replaced by each paragraph context that has a value. A press changes nothing here; it emits an
 * action for the owner, and the buttons change when the next context arrives. Small components
 * below draw the rows, groups and buttons, and the button decides the colour that its icon is
 * drawn in.
 */
import { type ReactNode, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import type { CommonEditorHighlight } from '../../../pages/editor/protocol';
import { textsOf } from '../../i18n';
import {
  ArrowRightIcon,
  barFontScale,
  corners,
  GrowingIcons,
  HalcyonText,
  LinkIcon,
  shadows,
  space,
  useTheme,
} from '../../kit';
import { type EnabledMap, emitItem, type ParagraphContextRecord, useParagraphContext } from '../bars/events';
import { highlightColorOf } from '../bars/FormattingBar';
import { type Format, formats } from '../bars/formats';
import { HighlightIcon } from '../bars/icons';
import { titleOfFont } from './FontFamilyPanel';
import { FontSizeDisplay } from './FontSizeDisplay';
import { titleOfHeading } from './SemanticStylePanel';

const text = textsOf('NoteEditor');

/**
 * These strings are what the owner receives as the action of an item, so a change here must be
 * matched wherever the actions are handled. Those drawn by the button helper are also keys of the
 * formats table.
 */
export const FormattingPanelAction = {
  HeaderStyle: 'headerstyle',
  FontFamily: 'fontfamily',
  Bold: 'bold',
  Italic: 'italic',
  Underline: 'underline',
  Strikethrough: 'strikethrough',
  Superscript: 'superscript',
  Subscript: 'subscript',
  DecreaseFontSize: 'decreasefontsize',
  FontSize: 'fontsize',
  IncreaseFontSize: 'increasefontsize',
  FontColor: 'fontcolor',
  Highlight: 'highlight',
  AlignLeft: 'alignleft',
  AlignCenter: 'aligncenter',
  AlignRight: 'alignright',
  Link: 'link',
  SimplifyFormat: 'simplifyformat',
  RemoveFormat: 'removeformat',
} as const;
export type FormattingPanelAction = (typeof FormattingPanelAction)[keyof typeof FormattingPanelAction];
/**
 * A short name for use in the markup below.
 */
const Action = FormattingPanelAction;

interface Props {
  owner: string;
  /**
   * Which commands the page allows now. A command that is missing here counts as not allowed,
   * since a button without a value is disabled.
   */
  enabled: EnabledMap;
  /**
   * Must be present, because the panel reads its state and value on the first drawing, before any
   * event arrives.
   */
  currentContext: NonNullable<ParagraphContextRecord['context']>;
}

/** All that can be done to a text, in one place. */
export function FormattingPanel({ owner, enabled: enabledFirst, currentContext }: Props) {
  const theme = useTheme();
  // Both are kept in one state so that a record updates them together, and no drawing pairs the
  // buttons of one selection with the values of another.
  const [{ enabled, context }, setShown] = useState({ enabled: enabledFirst, context: currentContext });
  // A record without a value is skipped and the last known formatting stays on show. If only the
  // enabled map is missing, the old map is kept beside the new context.
  useParagraphContext(owner, (record) => {
    if (record.context?.value)
      setShown((old) => ({ enabled: record.enabled ?? old.enabled, context: record.context! }));
  });
  // Either part may be absent; the empty defaults let the lookups below give undefined instead of
  // failing.
  const { state = {}, value = {} } = context;
  // The alignment is a word, in spite of the name. It is compared with left, center and right, so
  // at most one of the three buttons is selected, and none when it is undefined.
  const { justifycenter: justification, fontsize } = value;
  // Builds a button from an action alone, taking its icon and label from the formats table. The
  // type of the action is the overlap of both sets, so an action without an entry there is refused
  // by the compiler. The font size, font colour, highlight and link are written out below because
  // they draw their content themselves.
  const button = (
    action: FormattingPanelAction & Format,
    isEnabled: boolean | undefined,
    isSelected?: boolean,
  ) => {
    // The capital letter is needed: JSX takes a lower-case name for a built-in element.
    const { icon: Icon, label } = formats[action];
    return (
      <GroupButton
        label={text(label)}
        isEnabled={isEnabled}
        isSelected={isSelected}
        onPress={() => emitItem(owner, { action })}
      >
        {(color) => <Icon color={color} />}
      </GroupButton>
    );
  };
  // The leading rows and the font size are always open to a press, and so are the alignments; the
  // other buttons depend on the enabled map. Buttons that open something or act once get no
  // selected state, so they aren't announced as toggles.
  return (
    <View>
      <LeadingRow
        title={text('formattingPanelSemanticStyle')}
        current={titleOfHeading(value.heading)}
        onPress={() => emitItem(owner, { action: Action.HeaderStyle })}
      />
      <View style={{ height: 1, backgroundColor: theme.formattingBar.borderColor }} />
      <LeadingRow
        title={text('formattingPanelFontStyle')}
        current={titleOfFont(value.fontfamily)}
        onPress={() => emitItem(owner, { action: Action.FontFamily })}
      />
      <View style={styles.groups}>
        <Group>
          {button(Action.Bold, enabled.bold, state.bold)}
          {button(Action.Italic, enabled.italic, state.italic)}
          {button(Action.Underline, enabled.underline, state.underline)}
        </Group>
        <Group>
          {button(Action.Strikethrough, enabled.strikethrough, state.strikethrough)}
          {button(Action.Superscript, enabled.superscript, state.superscript)}
          {button(Action.Subscript, enabled.subscript, state.subscript)}
        </Group>
        <Group>
          {button(Action.DecreaseFontSize, enabled.fontsizedecrease)}
          <GroupButton
            label={text('formatBarTextSize', { SIZE: fontsize ?? '' })}
            isEnabled
            onPress={() => emitItem(owner, { action: Action.FontSize })}
          >
            {() => <FontSizeDisplay fontsize={fontsize} />}
          </GroupButton>
          {button(Action.IncreaseFontSize, enabled.fontsizeincrease)}
        </Group>
        <Group>
          <GroupButton
            label={text('formattingPanelFontColor')}
            isEnabled={enabled.forecolor}
            onPress={() => emitItem(owner, { action: Action.FontColor })}
          >
            {(color) => (
              <View style={[styles.ring, { borderColor: color }]}>
                <View
                  style={[styles.swatch, { backgroundColor: colorOr(value.forecolor, theme.textColor) }]}
                />
              </View>
            )}
          </GroupButton>
          <GroupButton
            label={text('formattingPanelHighlight')}
            isEnabled={enabled.highlight}
            onPress={() => emitItem(owner, { action: Action.Highlight })}
          >
            {(color) => (
              <View>
                <HighlightIcon color={color} />
                <Marker highlight={value.highlight} />
              </View>
            )}
          </GroupButton>
        </Group>
        <Group>
          {button(Action.AlignLeft, true, justification === 'left')}
          {button(Action.AlignCenter, true, justification === 'center')}
          {button(Action.AlignRight, true, justification === 'right')}
        </Group>
        <Group>
          <GroupButton
            label={text('formatBarTabLink')}
            isEnabled={enabled.createlink}
            onPress={() => emitItem(owner, { action: Action.Link })}
          >
            {(color) => <LinkIcon color={color} />}
          </GroupButton>
          {button(Action.SimplifyFormat, enabled.simplifyformat)}
          {button(Action.RemoveFormat, enabled.removeformat)}
        </Group>
      </View>
    </View>
  );
}

/** The page's black is the text's own colour, which is light in the dark. */
const colorOr = (color: string | undefined, usual: string): string =>
  !color || color === 'mixed' || color === 'rgb(0, 0, 0)' ? usual : color;

/**
 * The stripe under the highlighter icon, in the colour that the theme gives the highlight. Without
 * a highlight there is no stripe, only the icon.
 */
function Marker({ highlight }: { highlight: CommonEditorHighlight | undefined }) {
  const theme = useTheme();
  if (!highlight) return null;
  return <View style={[styles.marker, { backgroundColor: highlightColorOf(theme, highlight) }]} />;
}

/**
 * The title grows and pushes the current value and the arrow to the end of the row. An empty
 * value, as for a selection of several fonts, leaves just the arrow.
 */
function LeadingRow({ title, current, onPress }: { title: string; current?: string; onPress(): void }) {
  const { list } = useTheme();
  return (
    <Pressable role="button" onPress={onPress} style={styles.leading}>
      <HalcyonText look="name" style={styles.grows}>
        {title}
      </HalcyonText>
      <HalcyonText look="name" style={{ color: list.subtitleColor }}>
        {current}
      </HalcyonText>
      <GrowingIcons>
        <ArrowRightIcon size={20} />
      </GrowingIcons>
    </Pressable>
  );
}

/**
 * One rounded ground behind buttons that belong together; the buttons share its width equally.
 */
function Group({ children }: { children: ReactNode }) {
  const { formattingBar } = useTheme();
  return (
    <View style={[styles.group, { backgroundColor: formattingBar.groupBackgroundColor }]}>{children}</View>
  );
}

interface GroupButtonProps {
  label: string;
  isEnabled: boolean | undefined;
  isSelected?: boolean;
  onPress(): void;
  /**
   * A function instead of plain content, since only the button knows whether it is selected and so
   * which colour its icon needs. Content with a colour of its own, such as the font size, can
   * ignore the argument.
   */
  children(color: string): ReactNode;
}
/**
 * An undefined isEnabled means disabled. An undefined isSelected leaves aria-pressed unset, while
 * false announces a toggle that is off.
 */
function GroupButton({ label, isEnabled = false, isSelected, onPress, children }: GroupButtonProps) {
  const { formattingBar } = useTheme();
  return (
    <Pressable
      role="button"
      aria-pressed={isSelected}
      accessibilityLabel={label}
      disabled={!isEnabled}
      onPress={onPress}
      style={[
        styles.button,
        !isEnabled && styles.off,
        isSelected && [styles.selected, { backgroundColor: formattingBar.selectedBackgroundColor }],
      ]}
    >
      <GrowingIcons most={barFontScale}>
        {children(isSelected ? formattingBar.activeIconColor : formattingBar.iconColor)}
      </GrowingIcons>
    </Pressable>
  );
}

/**
 * A basis of 40% puts two groups in a line: a third would need 120%. Growing then fills what the
 * two leave free.
 */
const styles = StyleSheet.create({
  leading: {
    minHeight: 50,
    paddingVertical: space.xs,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
  },
  grows: { flex: 1 },
  groups: { flexDirection: 'row', flexWrap: 'wrap', gap: space.lg, marginTop: space.lg },
  group: {
    flexGrow: 1,
    flexBasis: '40%',
    height: 48,
    flexDirection: 'row',
    borderRadius: corners.card,
    overflow: 'hidden',
  },
  button: { flex: 1, alignItems: 'center', justifyContent: 'center', margin: space.xs },
  off: { opacity: 0.5 },
  selected: { borderRadius: corners.button, ...shadows.low },
  ring: {
    width: 26,
    height: 26,
    borderWidth: 2,
    borderRadius: corners.round,
    alignItems: 'center',
    justifyContent: 'center',
  },
  swatch: { width: 16, height: 16, borderRadius: corners.round },
  marker: { position: 'absolute', start: 2, end: 2, bottom: -4, height: 3, borderRadius: corners.thumbnail },
});
