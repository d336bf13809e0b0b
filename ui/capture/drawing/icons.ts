/*
 * Wraps glyphs from Lucide with the kit's `icon`, once each as the module loads, so that no
 * component has to wrap them while rendering. Icons of tools are looked up by their `Tool` value
 * in one table; the other actions have a constant of their own.
 */
import {
  ArrowUpRight,
  ChevronLeft,
  ChevronRight,
  Circle,
  CircleAlert,
  CircleCheck,
  CircleQuestionMark,
  CircleX,
  Crop,
  Eraser,
  FlipHorizontal2,
  FlipVertical2,
  Grid2X2,
  Heart,
  Highlighter,
  Lasso,
  ListTree,
  Maximize,
  MoveHorizontal,
  PenLine,
  RotateCcw,
  RotateCw,
  Shapes,
  Slash,
  Square,
  SquareDashedMousePointer,
  Squircle,
  Stamp,
  Type,
  ZoomIn,
  ZoomOut,
} from 'lucide-react-native';
import { icon } from '../../kit';
import { Tool } from './tools';

/**
 * The table has no type that demands an entry for each tool, so one that is left out isn't
 * reported here.
 */
export const toolIcons = {
  [Tool.Pen]: icon(PenLine),
  [Tool.Highlighter]: icon(Highlighter),
  [Tool.Eraser]: icon(Eraser),
  [Tool.Lasso]: icon(Lasso),
  [Tool.Arrow]: icon(ArrowUpRight),
  [Tool.Rectangle]: icon(Square),
  [Tool.RoundedRectangle]: icon(Squircle),
  [Tool.Ellipse]: icon(Circle),
  [Tool.Line]: icon(Slash),
  [Tool.Text]: icon(Type),
  [Tool.Pixelate]: icon(Grid2X2),
  [Tool.Reject]: icon(CircleX),
  [Tool.Exclaim]: icon(CircleAlert),
  [Tool.Question]: icon(CircleQuestionMark),
  [Tool.Accept]: icon(CircleCheck),
  [Tool.Perfect]: icon(Heart),
};
export const ShapesIcon = icon(Shapes);
export const StampIcon = icon(Stamp);
export const CropIcon = icon(Crop);
/**
 * Ccw means counterclockwise, which is a turn to the left.
 */
export const RotateLeftIcon = icon(RotateCcw);
export const RotateRightIcon = icon(RotateCw);
export const FlipAcrossIcon = icon(FlipHorizontal2);
export const FlipDownIcon = icon(FlipVertical2);
export const FitIcon = icon(Maximize);
export const FitWidthIcon = icon(MoveHorizontal);
export const SelectAllIcon = icon(SquareDashedMousePointer);
/**
 * Shares its glyph with the eraser in `toolIcons`, so the picture alone can't tell the two apart.
 */
export const ClearIcon = icon(Eraser);
export const ZoomInIcon = icon(ZoomIn);
export const ZoomOutIcon = icon(ZoomOut);
export const SummaryIcon = icon(ListTree);
export const OpenPagesIcon = icon(ChevronRight);
export const ClosePagesIcon = icon(ChevronLeft);
