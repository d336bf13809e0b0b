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

/** From which lightness on a colour is called so. */
const shades: readonly [start: number, shade: TextKey<'NoteEditor'> | undefined][] = [
  [0.87, 'colorPale'],
  [0.7, 'colorLight'],
  [0.3, undefined],
  [0, 'colorDark'],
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
  // Palettes have up to five of them.
  if (range <= 0.06) return text('colorGray', { PERCENT: String(Math.round(lightness * 100)) });
  const sector =
    max === red
      ? (green - blue) / range + 6
      : max === green
        ? (blue - red) / range + 2
        : (red - green) / range + 4;
  const hue = (sector % 6) * 60;
  const name = text(hues.find(([end]) => hue <= end)![1]);
  const shade = shades.find(([start]) => lightness >= start)?.[1];
  return shade ? text(shade, { COLOR: name }) : name;
}
