import type { Box, Size } from '../../../kit';

/**
 * The frame that the user has chosen: the distance of each side from the edge of the unturned picture, as a part of its
 * size.
 */
export interface CropPosition {
  position: 'absolute';
  top: number;
  bottom: number;
  left: number;
  right: number;
}
export interface CropResult {
  uri: string;
  width: number;
  height: number;
  cropPosition: CropPosition;
}

export const turnedSize = ({ width, height }: Size, rotation: number): Size =>
  rotation % 180 === 0 ? { width, height } : { width: height, height: width };

/** Assigns the sides after the picture was turned clockwise. Each quarter moves them on by one. */
function turnSides({ top, right, bottom, left }: CropPosition, rotation: number): CropPosition {
  const sides = [top, right, bottom, left];
  const quarters = (((rotation / 90) % 4) + 4) % 4;
  const at = (i: number) => sides[(i - quarters + 4) % 4]!;
  return { position: 'absolute', top: at(0), right: at(1), bottom: at(2), left: at(3) };
}

/** Where the frame lies in the picture as it is shown. */
export function frameIn(shown: Size, position: CropPosition, rotation: number): Box {
  const { top, right, bottom, left } = turnSides(position, rotation);
  return {
    x: left * shown.width,
    y: top * shown.height,
    width: (1 - left - right) * shown.width,
    height: (1 - top - bottom) * shown.height,
  };
}
export function positionOf(shown: Size, { x, y, width, height }: Box, rotation: number): CropPosition {
  const sides = {
    position: 'absolute' as const,
    top: y / shown.height,
    bottom: 1 - (y + height) / shown.height,
    left: x / shown.width,
    right: 1 - (x + width) / shown.width,
  };
  return turnSides(sides, -rotation);
}
