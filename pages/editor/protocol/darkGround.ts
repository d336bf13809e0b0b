/** How the dark theme shows a ground that was chosen for white paper, as text of a style. */
export const darkGround = (color: string): string =>
  `hsl(from ${color} h calc(s * 0.7) min(l, 53 - l * 0.4))`;
