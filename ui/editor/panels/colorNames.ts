import type { TextKey } from '../../i18n';

/** Up to which hue, in degrees, a colour has its name. */
const hues: readonly [end: number, name: TextKey<'NoteEditor'>][] = [
  [15, 'colorRed'],
  [40, 'colorOrange'],
  [70, 'colorYellow'],
  [165, 'colorGreen'],
  [195, 'colorTeal'],
  [222, 'colorBlue'],
  [248, 'colorIndigo'],
  [290, 'colorPurple'],
  [345, 'colorPink'],
  [360, 'colorRed'],
];

type Translate = (key: TextKey<'NoteEditor'>, values?: Record<string, string>) => string;

/** What a screen reader calls a colour of a palette, written as "rgb(1, 2, 3)". */
export function nameOfColor(color: string, text: Translate): string {
  const [red = 0, green = 0, blue = 0] = (color.match(/\d+/g) ?? []).map((part) => Number(part) / 255);
  const max = Math.max(red, green, blue);
  const min = Math.min(red, green, blue);
  const range = max - min;
  const lightness = (max + min) / 2;
  if (lightness === 0) return text('colorBlack');
  if (lightness === 1) return text('colorWhite');
  const shade = lightness > 0.82 ? 'colorLight' : lightness < 0.3 ? 'colorDark' : undefined;
  let name: TextKey<'NoteEditor'> = 'colorGray';
  if (range > 0.06) {
    const sector =
      max === red
        ? (green - blue) / range + 6
        : max === green
          ? (blue - red) / range + 2
          : (red - green) / range + 4;
    const hue = (sector % 6) * 60;
    name = hues.find(([end]) => hue <= end)![1];
  }
  return shade ? text(shade, { COLOR: text(name) }) : text(name);
}
