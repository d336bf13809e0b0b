export const textColors = [
  '#000000', '#5f6368', '#a6a6a6', '#c62f35', '#d9730d', '#b58a00',
  '#0e7c4a', '#0f7b8a', '#026fac', '#3f51b5', '#7c5cd6', '#c2366f',
]; // biome-ignore format: a palette
