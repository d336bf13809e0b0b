/** The names of sizes: how texts look, how far things stand apart, how round and how high they are. In points. */
import type { TextStyle, ViewStyle } from 'react-native';
import { fonts } from './constants';

const line = (fontSize: number, lineHeight: number) => ({ fontSize, lineHeight });
const strong = fonts.main.semiBold;

/** The size and the height of the lines belong together: changing only one of them in `style` makes lines overlap. */
export const looks = {
  /** Of a screen or a note. */
  title: { ...strong, ...line(24, 30) },
  /** In a bar or a dialog. */
  heading: { ...strong, ...line(20, 24) },
  /** What a row or a main button is called. */
  name: line(18, 23),
  body: line(16, 21),
  /** Dates and other particulars. */
  detail: line(14, 18),
  /** Of a section, or a count above a list. */
  head: { ...strong, ...line(14, 18), letterSpacing: 0.7, textTransform: 'uppercase' },
  /** Tags, badges, second lines. */
  small: line(12, 16),
} satisfies Record<string, TextStyle>;
export type Look = keyof typeof looks;

/** `sm` and less within a group, `lg` at the sides of a screen, `xl` between groups and inside cards, `xxl` before a new subject. */
export const space = { xs: 4, sm: 8, md: 12, lg: 16, xl: 24, xxl: 32, xxxl: 48 } as const;

export const corners = {
  thumbnail: 4,
  /** Buttons and toasts. */
  button: 6,
  card: 8,
  /** Sheets, dialogs, menus. */
  panel: 12,
  /** Pills and floating buttons. */
  round: 999,
} as const;

/** What lies higher has the larger one. Rows, cards and fields have none. */
export const shadows = {
  /** Floating buttons. */
  low: { boxShadow: '0 2px 8px rgba(0, 0, 0, 0.22)' },
  /** Menus, toasts. */
  middle: { boxShadow: '0 3px 12px rgba(0, 0, 0, 0.22)' },
  /** The bar at the foot of a screen, which has a line as well. */
  bar: { boxShadow: '0 -2px 8px rgba(0, 0, 0, 0.05)' },
  /** What comes up from the lower edge. */
  sheet: { boxShadow: '0 -4px 24px rgba(0, 0, 0, 0.18)' },
  /** Dialogs. */
  high: { boxShadow: '0 8px 28px rgba(0, 0, 0, 0.25)' },
} satisfies Record<string, ViewStyle>;

/** On a wide window, what is read stands in the middle: wider lines and rows are hard to follow. */
export const column = { width: '100%', maxWidth: 680, alignSelf: 'center' } satisfies ViewStyle;

/** Alignments that turn around with the direction of reading. React Native’s types know only the sides. */
export const textAlignStart = 'start' as 'left';
export const textAlignEnd = 'end' as 'right';
/** Lines of about the same length, for a few centred words. */
export const balanced = { textAlign: 'center', textWrap: 'balance' } as TextStyle;
