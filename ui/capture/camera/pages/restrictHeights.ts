interface Size {
  height: number;
  width: number;
}
/** How large a picture is drawn that keeps its shape within a box. */
export function restrictHeights(maxHeight: number, maxWidth: number, width: number, height: number): Size {
  const full =
    width > height
      ? { height: (maxWidth * height) / width, width: maxWidth }
      : { height: maxHeight, width: (maxHeight * width) / height };
  const scale = Math.min(maxHeight / full.height, maxWidth / full.width);
  return { height: full.height * scale, width: full.width * scale };
}
