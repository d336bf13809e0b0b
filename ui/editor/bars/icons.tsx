/*
 * Gives the editor's bars and panels their icons under names that tell their use, so that a
 * drawing can be swapped here without touching the bars. Nearly all wrap a Lucide drawing with the
 * kit's icon function. The last one is drawn from a plain view instead, because it has to show the
 * colour of a table cell.
 */
import {
  ALargeSmall,
  AlignVerticalJustifyCenter,
  AlignVerticalJustifyEnd,
  AlignVerticalJustifyStart,
  Baseline,
  CalendarPlus,
  CirclePlus,
  CodeXml,
  Columns2PlusLeft,
  Columns2PlusRight,
  Columns3,
  ContactRound,
  Grid2x2Plus,
  Grid2x2X,
  HardDrive,
  Highlighter,
  ListIndentDecrease,
  ListIndentIncrease,
  MoveHorizontal,
  PanelTop,
  PenLine,
  RemoveFormatting,
  Rows2PlusBottom,
  Rows2PlusTop,
  Rows3,
  SeparatorHorizontal,
  Strikethrough,
  Subscript,
  Superscript,
  TableCellsMerge,
  TableCellsSplit,
  TextAlignCenter,
  TextAlignEnd,
  TextAlignStart,
  Unlink,
  WandSparkles,
} from 'lucide-react-native';
import { StyleSheet, View, type ViewStyle } from 'react-native';
import { darkGround } from '../../../pages/editor/protocol/darkGround';
import { corners, type IconProps, icon, useTheme } from '../../kit';

/**
 * The icons are made once, at module level. Made during a render, they would be new component
 * types each time, and React would mount them anew.
 */
export const InsertIcon = icon(CirclePlus);
export const FormattingIcon = icon(ALargeSmall);
export const HighlightIcon = icon(Highlighter);
export const FontColorIcon = icon(Baseline);
/**
 * Indent and outdent must keep the same option, since they are a pair that points in opposite
 * directions.
 */
export const IndentIcon = icon(ListIndentIncrease, { isAlongLine: true });
export const OutdentIcon = icon(ListIndentDecrease, { isAlongLine: true });
export const StrikethroughIcon = icon(Strikethrough);
export const SuperscriptIcon = icon(Superscript);
export const SubscriptIcon = icon(Subscript);
export const AlignLeftIcon = icon(TextAlignStart);
export const AlignCenterIcon = icon(TextAlignCenter);
export const AlignRightIcon = icon(TextAlignEnd);
export const SimplifyIcon = icon(WandSparkles);
export const RemoveFormatIcon = icon(RemoveFormatting);
export const UnlinkIcon = icon(Unlink);
export const PreviewIcon = icon(PanelTop);
export const AnnotateIcon = icon(PenLine);

export const CodeBlockIcon = icon(CodeXml);
export const DividerIcon = icon(SeparatorHorizontal);
export const ContactIcon = icon(ContactRound);
export const DriveIcon = icon(HardDrive);
export const AddDateIcon = icon(CalendarPlus);

export const InsertCellsIcon = icon(Grid2x2Plus);
export const DeleteCellsIcon = icon(Grid2x2X);
export const InsertLeftIcon = icon(Columns2PlusLeft);
export const InsertRightIcon = icon(Columns2PlusRight);
export const InsertTopIcon = icon(Rows2PlusTop);
export const InsertBottomIcon = icon(Rows2PlusBottom);
export const DeleteColumnIcon = icon(Columns3);
export const DeleteRow = icon(Rows3);
export const CellAlignmentTopIcon = icon(AlignVerticalJustifyStart);
export const CellAlignmentMiddleIcon = icon(AlignVerticalJustifyCenter);
export const CellAlignmentBottomIcon = icon(AlignVerticalJustifyEnd);
export const MergeCellsIcon = icon(TableCellsMerge);
export const UnmergeCells = icon(TableCellsSplit);
export const FitWidthIcon = icon(MoveHorizontal);

/** A cell in its colour, or an empty frame if it has none. */
export function CellBackgroundIcon({ size = 24, fill, color = fill }: IconProps) {
  const { iconTintColor, name } = useTheme();
  // The box is 2 smaller than the icon's size: 24 gives 22 by 22, with the border drawn inside
  // that. An explicit color wins over fill.
  const box = { width: size - 2, height: size - 2, borderColor: iconTintColor, backgroundColor: color };
  // Without a colour this gets the text 'undefined', but then the result isn't used, because
  // hasColor is falsy.
  const dark = darkGround(String(color));
  // The control accepts no computed colour, but an image over its own colour.
  const asInText = { backgroundImage: `linear-gradient(${dark}, ${dark})` } as ViewStyle;
  // An undefined or empty colour and 'transparent' all count as none, so just the frame is seen.
  const hasColor = color && color !== 'transparent';
  // A falsy entry in a style array is ignored. In the dark theme, a gradient with the same colour
  // at both ends covers the background evenly.
  return <View style={[styles.cell, box, name === 'Dark' && hasColor && asInText]} />;
}

const styles = StyleSheet.create({
  cell: { borderWidth: 2, borderRadius: corners.thumbnail },
});
