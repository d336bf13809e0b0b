export interface Size {
  width: number;
  height: number;
}
export interface Place {
  x: number;
  y: number;
}
export type Box = Place & Size;

/** Where something lies in a view and how large: its point `p` is seen at `x + p.x * scale`, `y + p.y * scale`. */
export interface Zoom extends Place {
  scale: number;
}

/** How much of the content is seen: all of it, as much as fills the frame, or its whole width from the top. */
export type Extent = 'fit' | 'cover' | 'width';

export function scaleFor(extent: Extent, content: Size, frame: Size): number {
  const [across, down] = [frame.width / content.width, frame.height / content.height];
  if (extent === 'width') return across;
  return extent === 'fit' ? Math.min(across, down) : Math.max(across, down);
}

/** No gap is left between the content and the frame's edges; what is smaller than the frame lies in its middle. */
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

/** Enlarges so that what was seen at `from` is then seen at `to`, as it stays below two fingers. */
export function enlarged(zoom: Zoom, scale: number, from: Place, to: Place = from): Zoom {
  const factor = scale / zoom.scale;
  return { x: to.x - (from.x - zoom.x) * factor, y: to.y - (from.y - zoom.y) * factor, scale };
}

/** The part of the content that is seen within the frame. */
export function seenIn(frame: Box, { x, y, scale }: Zoom): Box {
  return {
    x: (frame.x - x) / scale,
    y: (frame.y - y) / scale,
    width: frame.width / scale,
    height: frame.height / scale,
  };
}
