/*
 * Lists what can be inserted into a note, in two columns that are built from two tables. Each
 * column is first reduced to the kinds the app allows; then every item is drawn with its icon and
 * title and, where its table entry names them, with anchors for a tooltip and an orblet. A press
 * emits the kind for the owner, and nothing is inserted here.
 */
import type { ReactElement } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { next } from '../../base/onboardingFlow';
import { type TextKey, textsOf } from '../../i18n';
import {
  AttachmentIcon,
  CameraIcon,
  CheckboxIcon,
  fonts,
  GrowingIcons,
  HalcyonText,
  type IconComponent,
  ImageIcon,
  type KeyboardAttachedState,
  LinkIcon,
  MicrophoneIcon,
  OrbletAnchor,
  OrbletLocation,
  type PictureLike,
  SketchIcon,
  space,
  TableIcon,
  TaskIcon,
  TintedPicture,
  TooltipAnchor,
  TooltipLocation,
  TooltipPosition,
  useFontScale,
} from '../../kit';
import { emitItem } from '../bars/events';
import { CodeBlockIcon, ContactIcon, DividerIcon, DriveIcon } from '../bars/icons';

const text = textsOf('NoteEditor');

/**
 * The values are what the owner receives, and also what the kinds prop is compared with.
 */
export const InsertPanelItemKind = {
  Contact: 'contact',
  Camera: 'camera',
  Image: 'image',
  Ink: 'ink',
  Table: 'table',
  AudioRecording: 'audiorecording',
  Attachment: 'attachment',
  Link: 'link',
  Divider: 'divider',
  CodeBlock: 'codeblock',
  Checkbox: 'checkbox',
  Task: 'task',
  GoogleDrive: 'googledrive',
} as const;
export type InsertPanelItemKind = (typeof InsertPanelItemKind)[keyof typeof InsertPanelItemKind];
/**
 * Keeps the tables below short.
 */
const Kind = InsertPanelItemKind;

const InsertPhoto = ImageIcon;

/**
 * A row of the tables. The kind must be unique within its column, because it is the key there.
 */
interface Item {
  kind: InsertPanelItemKind;
  icon: IconComponent;
  title: TextKey<'NoteEditor'>;
  /**
   * Without it the item is still wrapped in an anchor, at the location None.
   */
  orblet?: OrbletLocation;
  /**
   * Without it no tooltip anchor is put around the item.
   */
  tooltip?: TooltipLocation;
}
/** What the phone brings. */
const fromDevice: readonly Item[] = [
  {
    kind: Kind.Camera,
    icon: CameraIcon,
    title: 'insertPanelCamera',
    orblet: OrbletLocation.InsertPanelCamera,
    tooltip: TooltipLocation.InsertPanelCamera,
  },
  {
    kind: Kind.Image,
    icon: InsertPhoto,
    title: 'insertPanelImage',
    orblet: OrbletLocation.InsertPanelImageAttachment,
  },
  {
    kind: Kind.Attachment,
    icon: AttachmentIcon,
    title: 'insertPanelAttachment',
    orblet: OrbletLocation.InsertPanelAttachment,
    tooltip: TooltipLocation.InsertPanelAttachment,
  },
  {
    kind: Kind.AudioRecording,
    icon: MicrophoneIcon,
    title: 'insertPanelAudio',
    orblet: OrbletLocation.InsertPanelAudio,
    tooltip: TooltipLocation.InsertPanelAudio,
  },
  { kind: Kind.Ink, icon: SketchIcon, title: 'insertPanelSketch', orblet: OrbletLocation.InsertPanelSketch },
  { kind: Kind.GoogleDrive, icon: DriveIcon, title: 'insertPanelGoogleDrive' },
  { kind: Kind.Contact, icon: ContactIcon, title: 'insertPanelContact' },
];
/** What one writes. */
const written: readonly Item[] = [
  { kind: Kind.Checkbox, icon: CheckboxIcon, title: 'insertPanelCheckbox' },
  {
    kind: Kind.Task,
    icon: TaskIcon,
    title: 'insertPanelTask',
    orblet: OrbletLocation.InsertPanelTask,
    tooltip: TooltipLocation.InsertPanelTask,
  },
  { kind: Kind.Table, icon: TableIcon, title: 'insertPanelTable' },
  { kind: Kind.Link, icon: LinkIcon, title: 'insertPanelLink' },
  { kind: Kind.CodeBlock, icon: CodeBlockIcon, title: 'insertPanelCodeBlock' },
  { kind: Kind.Divider, icon: DividerIcon, title: 'insertPanelDivider' },
];

/** With texts of the usual size. */
const COLUMN_WIDTH = 132;

interface Props {
  owner: string;
  /** One recording at a time. */
  insertAudioDisabled?: boolean;
  keyboardAttachedState?: KeyboardAttachedState;
  /** What the app can insert; items for anything else stay hidden. */
  kinds?: readonly InsertPanelItemKind[];
}
/**
 * Audio is the only item that can be shown and yet be disabled; anything else that isn't available
 * is left out through the kinds.
 */
export function InsertPanel({ owner, insertAudioDisabled = false, kinds }: Props) {
  // Large texts need the whole width: then one column follows the other.
  const minWidth = COLUMN_WIDTH * useFontScale();
  // Turns a table into a column, or into nothing if no item is left. An empty column would still
  // take half of the width; without it the other one fills the panel.
  const column = (items: readonly Item[]) => {
    // Without kinds every item is shown, while an empty list of kinds hides them all. The order is
    // that of the table, whatever the order of the kinds.
    const shown = kinds ? items.filter(({ kind }) => kinds.includes(kind)) : items;
    return shown.length ? (
      <View style={[styles.column, { minWidth }]}>
        {shown.map(({ kind, icon, title, orblet, tooltip }) => (
          <Pointed key={kind} at={tooltip}>
            <InsertPanelItem
              icon={icon}
              orblet={orblet}
              title={text(title)}
              disabled={kind === Kind.AudioRecording && insertAudioDisabled}
              onPress={() => emitItem(owner, { kind })}
            />
          </Pointed>
        ))}
      </View>
    ) : null;
  };
  // Each column grows from its least width and wraps when both don't fit. At a font scale of 1.5
  // that width is 198, so two columns need 396 and the gap; in a narrower panel the written items
  // come below those from the device.
  return (
    <View style={styles.columns}>
      {column(fromDevice)}
      {column(written)}
    </View>
  );
}

/**
 * Wraps an item in a tooltip anchor only if it has a place for one. The key stays on this
 * component, so the list is the same with or without the wrapper.
 */
function Pointed({ at, children }: { at: TooltipLocation | undefined; children: ReactElement }) {
  if (at === undefined) return children;
  return (
    <TooltipAnchor tooltipLocation={at} position={TooltipPosition.TopLeft} style={styles.pointed}>
      {children}
    </TooltipAnchor>
  );
}

interface ItemProps {
  /**
   * Wider than the icon type of the tables, as the item just hands the picture on to be tinted.
   */
  icon: PictureLike;
  orblet: OrbletLocation | undefined;
  title: string;
  disabled: boolean;
  onPress(): void;
}
/**
 * The orblet is anchored to the icon alone, not to the whole row. The title may take two lines and
 * shrinks, so that a long one doesn't push past the column.
 */
function InsertPanelItem({ icon, orblet = OrbletLocation.None, title, disabled, onPress }: ItemProps) {
  return (
    <View style={disabled && styles.off}>
      <Pressable role="button" disabled={disabled} onPress={onPress} style={styles.item}>
        <OrbletAnchor orbletLocation={orblet} onPressOutside={next}>
          <GrowingIcons>
            <TintedPicture picture={icon} />
          </GrowingIcons>
        </OrbletAnchor>
        <HalcyonText look="body" numberOfLines={2} style={[fonts.main.semiBold, styles.title]}>
          {title}
        </HalcyonText>
      </Pressable>
    </View>
  );
}

/**
 * The pointed style keeps a tooltip anchor at the height of its item; the columns share the width
 * equally. A disabled item is dimmed and lets touches through, in addition to its button being
 * disabled.
 */
const styles = StyleSheet.create({
  columns: { flexDirection: 'row', flexWrap: 'wrap', columnGap: space.sm },
  column: { flex: 1 },
  pointed: { flex: 0, flexBasis: 'auto' },
  item: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    paddingVertical: space.xs,
  },
  title: { flexShrink: 1 },
  off: { opacity: 0.5, pointerEvents: 'none' },
});
