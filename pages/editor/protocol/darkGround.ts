/** The colour that the dark theme uses for a background that was chosen on white paper, as CSS. */
export const darkGround = (color: string): string =>
  `hsl(from ${color} h calc(s * 0.7) min(l, 53 - l * 0.4))`;
