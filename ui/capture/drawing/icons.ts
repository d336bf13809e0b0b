import { ArrowUpRight, Eraser, Highlighter, PenLine, Square, Type } from 'lucide-react-native';
import { icon } from '../../kit';
import { Tool } from './marks';

export const toolIcons = {
  [Tool.Pen]: icon(PenLine),
  [Tool.Highlighter]: icon(Highlighter),
  [Tool.Arrow]: icon(ArrowUpRight),
  [Tool.Rectangle]: icon(Square),
  [Tool.Text]: icon(Type),
  [Tool.Eraser]: icon(Eraser),
};
