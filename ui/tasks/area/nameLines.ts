import { fonts, isTypeLarge, type Look, looks } from '../../kit';
import { textWidth } from '../../notes/textWidth';

interface Place {
  look: Look;
  isSemiBold?: boolean;
  /** So wide is a line. */
  room: number;
  fontScale: number;
}
/** A second line is only for letters so large that one would hold few words. */
export function nameLines(name: string, { look, isSemiBold, room, fontScale }: Place): 1 | 2 {
  if (!isTypeLarge(fontScale)) return 1;
  const face = isSemiBold ? fonts.main.semiBold : fonts.main.regular;
  // Until the typeface is there, it may need both. The browser may draw a text a fraction of a point wider than it says.
  return (textWidth(name, looks[look].fontSize * fontScale, face) ?? room) > room - 1 ? 2 : 1;
}
