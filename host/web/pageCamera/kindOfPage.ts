import type { PageCameraMode } from '../../types';
import type { Pixels } from './geometry';

const CARD = { least: 1.5, most: 1.86 };
/**
 * Phones can't take sharp pictures of a card from nearer. What fills more of the picture is a screen or a board of that
 * shape.
 */
const MOST_OF_PICTURE = 0.3;
const NOTE_LENGTH = 1.12;
/** The least saturation of a coloured note. White paper in warm light has less. */
const NOTE_COLOUR = 0.3;

/** The colour that most of the paper has, from 0 for grey to 1. */
function saturation({ data, width, height }: Pixels): number {
  const values: number[] = [];
  for (let i = 0; i < 400; i++) {
    const x = Math.floor((((i % 20) + 0.5) / 20) * width);
    const y = Math.floor(((Math.floor(i / 20) + 0.5) / 20) * height);
    const [r, g, b] = data.subarray((y * width + x) * 4, (y * width + x) * 4 + 3) as unknown as [
      number,
      number,
      number,
    ];
    values.push((Math.max(r, g, b) - Math.min(r, g, b)) / Math.max(1, r, g, b));
  }
  return values.sort((a, b) => a - b)[200]!;
}

/** What the page seems to be, by its shape and colour. The name is that of the page camera's answers. */
export function kindOfPage(page: Pixels, shareOfPicture: number, mode: PageCameraMode): string {
  if (mode === 'businessCard') return 'BusinessCard';
  if (mode === 'postItNote') return '3MPostIt';
  if (mode === 'document') return 'Document';
  const ratio = Math.max(page.width, page.height) / Math.min(page.width, page.height);
  if (ratio < NOTE_LENGTH && saturation(page) > NOTE_COLOUR) return '3MPostIt';
  const isCard = ratio > CARD.least && ratio < CARD.most && page.width > page.height;
  return isCard && shareOfPicture < MOST_OF_PICTURE ? 'BusinessCard' : 'Document';
}
