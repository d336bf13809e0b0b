/**
 * Drawings that come with the app. Each is loaded when it is first shown, except for the default one, which is needed at the
 * start.
 */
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
/** These can only be found by users who know about them. */
export const AdditionalBackgrounds = presets.slice(12);

/** What Home shows until a background is chosen. */
export const defaultBackground = { drawing: usual };
