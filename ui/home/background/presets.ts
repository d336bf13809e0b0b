/** Drawings that come with the app. Each is fetched when it is first shown, but for the usual one, which belongs to the start. */
import usual from './pictures/harbour.svg?inline';

const files = import.meta.glob<string>('./pictures/*.svg', {
  eager: true,
  query: '?no-inline',
  import: 'default',
});

export interface Preset {
  /** Names the picture at the service. */
  key: string;
  /** Where the drawing lies. */
  drawing: string;
}
const presets = [
  ...['harbour', 'dunes', 'firs', 'night', 'fields', 'evening'],
  ...['waves', 'leaves', 'paper', 'snow', 'clouds', 'lights'],
  ...['bay', 'autumn', 'coral', 'larches', 'dawn', 'moonlight'],
].map(
  (name, i): Preset => ({
    key: i === 0 ? 'DefaultBackground-0' : `PresetBackground-${i}`,
    drawing: files[`./pictures/${name}.svg`]!,
  }),
);
export const PresetBackgrounds = presets.slice(0, 12);
/** Only those who know about them find these. */
export const AdditionalBackgrounds = presets.slice(12);

/** What Home shows until a background is chosen. */
export const defaultBackground = { drawing: usual };
