import { Dimensions, Platform, type TextStyle } from 'react-native';

type Face = Pick<TextStyle, 'fontFamily' | 'fontWeight' | 'fontStyle'>;
type FaceName =
  'regular' | 'italic' | 'light' | 'lightItalic' | 'semiBold' | 'semiBoldItalic' | 'bold' | 'boldItalic';
export type Faces = Readonly<Record<FaceName, Face>>;

const family = 'Source Sans Pro';
/** Without a fallback, browsers draw letters that the typeface lacks, such as slanted Cyrillic ones, with serifs. */
const fontFamily = Platform.OS === 'web' ? `${family}, sans-serif` : family;

/** One family whose faces are told apart by weight and style: iOS and browsers. */
const facesByWeight: Faces = {
  regular: { fontFamily, fontWeight: 'normal' },
  italic: { fontFamily, fontStyle: 'italic' },
  light: { fontFamily, fontWeight: '100' },
  lightItalic: { fontFamily, fontWeight: '100', fontStyle: 'italic' },
  semiBold: { fontFamily, fontWeight: '600' },
  semiBoldItalic: { fontFamily, fontWeight: '600', fontStyle: 'italic' },
  bold: { fontFamily, fontWeight: 'bold' },
  boldItalic: { fontFamily, fontWeight: 'bold', fontStyle: 'italic' },
};

/** One font file for each face: Android. */
const facesByFile: Faces = {
  regular: { fontFamily: `${family}-Regular`, fontWeight: 'normal' },
  italic: { fontFamily: `${family}-Italic` },
  light: { fontFamily: `${family}-Light`, fontWeight: '100' },
  lightItalic: { fontFamily: `${family}-LightItalic`, fontWeight: '100' },
  semiBold: { fontFamily: `${family}-SemiBold`, fontWeight: '600' },
  semiBoldItalic: { fontFamily: `${family}-SemiBoldItalic`, fontWeight: '600' },
  bold: { fontFamily: `${family}-Bold` },
  boldItalic: { fontFamily: `${family}-BoldItalic` },
};

// The platform that really draws, not the one that the app is presented as.
const main = Platform.OS === 'android' ? facesByFile : facesByWeight;
export const fonts = { sm: 12, md: 18, lg: 24, main };
export const elevations = { sm: 4, md: 8, lg: 16 };
export const navBarHeightDefaultAndroid = 56;
/** The opacity of a control while a finger holds it. */
export const heldOpacity = 0.5;
export const loadingLineStyle = { borderRadius: 10, height: 8 };

let windowSize: { fullWidth: number; fullHeight: number } | undefined;
const readWindow = () => {
  if (!windowSize) {
    const { width, height } = Dimensions.get('window');
    windowSize = { fullWidth: width, fullHeight: height };
  }
  return windowSize;
};
/** The window as it was at the first use; screens that follow it use `useWindowDimensions`. */
export const dimensions = {
  get fullWidth() {
    return readWindow().fullWidth;
  },
  get fullHeight() {
    return readWindow().fullHeight;
  },
};
