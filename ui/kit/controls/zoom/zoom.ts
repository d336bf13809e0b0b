export interface Size {
  width: number;
  height: number;
}
export interface Place {
  x: number;
  y: number;
}
export type Box = Place & Size;

/** The position and scale of content in a view. Its point `p` is shown at `x + p.x * scale`, `y + p.y * scale`. */
export interface Zoom extends Place {
  scale: number;
}

/**
 * How much of the content is visible: all of it, as much as fills the frame, its whole width from the top, or all of it at
 * no more than its own size.
 */
export type Extent = 'fit' | 'cover' | 'width' | 'natural';

export function scaleFor(extent: Extent, content: Size, frame: Size): number {
  const [across, down] = [frame.width / content.width, frame.height / content.height];
  if (extent === 'width') return across;
  if (extent === 'cover') return Math.max(across, down);
  return Math.min(across, down, extent === 'natural' ? 1 : Number.POSITIVE_INFINITY);
}

/**
 * Moves the content so that there is no gap between it and the edges of the frame. If it is smaller than the frame, it is
 * centred.
 */
export function keptIn(frame: Box, content: Size, { x, y, scale }: Zoom): Zoom {
  const keep = (at: number, length: number, from: number, room: number) =>
    length <= room ? from + (room - length) / 2 : Math.min(from, Math.max(from + room - length, at));
  return {
    x: keep(x, content.width * scale, frame.x, frame.width),
    y: keep(y, content.height * scale, frame.y, frame.height),
    scale,
  };
}

export function startOf(extent: Extent, content: Size, frame: Box): Zoom {
  const scale = scaleFor(extent, content, frame);
  const x = frame.x + (frame.width - content.width * scale) / 2;
  const y = extent === 'width' ? frame.y : frame.y + (frame.height - content.height * scale) / 2;
  return keptIn(frame, content, { x, y, scale });
}

/** Scales the content so that the point at `from` moves to `to`, as it does between two fingers. */
export function enlarged(zoom: Zoom, scale: number, from: Place, to: Place = from): Zoom {
  const factor = scale / zoom.scale;
  return { x: to.x - (from.x - zoom.x) * factor, y: to.y - (from.y - zoom.y) * factor, scale };
}

/** The part of the content that is visible within the frame. */
export function seenIn(frame: Box, { x, y, scale }: Zoom): Box {
  return {
    x: (frame.x - x) / scale,
    y: (frame.y - y) / scale,
    width: frame.width / scale,
    height: frame.height / scale,
  };
}
