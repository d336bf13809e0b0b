import { fonts, isTypeLarge, type Look, looks } from '../../kit';
import { textWidth } from '../../notes/textWidth';

interface Place {
  look: Look;
  isSemiBold?: boolean;
  /** The width of a line. */
  room: number;
  fontScale: number;
}
/** Names get a second line only with large type, where one line would hold few words. */
export function nameLines(name: string, { look, isSemiBold, room, fontScale }: Place): 1 | 2 {
  if (!isTypeLarge(fontScale)) return 1;
  const face = isSemiBold ? fonts.main.semiBold : fonts.main.regular;
  // Until the typeface is loaded, assume two lines. The browser may draw a text slightly wider than it says.
  return (textWidth(name, looks[look].fontSize * fontScale, face) ?? room) > room - 1 ? 2 : 1;
}
