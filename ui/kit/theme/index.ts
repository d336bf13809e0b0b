import { half, type ThemeValues } from './table';

export { Colors } from './colors';
export {
  dimensions,
  elevations,
  fonts,
  heldOpacity,
  loadingLineStyle,
  navBarHeightDefaultAndroid,
} from './constants';
export {
  balanced,
  column,
  corners,
  type Look,
  looks,
  shadows,
  space,
  textAlignEnd,
  textAlignStart,
} from './looks';
export type { PictureSource } from './pictures';
export { Quill, quillFeather, quillShaft } from './quill';

/** The texts are stored as the user's choice. */
export const ThemeName = { Light: 'Light', Dark: 'Dark', System: 'System' } as const;
export type ThemeName = (typeof ThemeName)[keyof typeof ThemeName];

export type Theme = ThemeValues & { readonly name: 'Light' | 'Dark' };

const themeClass = (name: Theme['name'], index: 0 | 1) => {
  const values = half(index);
  return class {
    constructor() {
      Object.assign(this, values, { name });
    }
  } as unknown as new () => Theme;
};
/** A screen may make its own to draw in light colours whatever the user has chosen. */
export const LightTheme = themeClass('Light', 0);
export const DarkTheme = themeClass('Dark', 1);
export { fill, film, type Key, type LottieDocument, layer, rect, transform } from './lottie';
