/*
 * Measures in the browser how many letters fit before the dots of a cut text and returns the width
 * left over, or 0 where nothing is cut off or the first child isn't plain text.
 */
import type { Text } from 'react-native';

/** How much room a shortened text leaves after its dots, since letters are only drawn whole. */
export function roomBehind(drawn: Text | null): number {
  const box = drawn as unknown as HTMLElement | null;
  const letters = box?.firstChild;
  if (!(letters instanceof CharacterData) || box!.scrollWidth <= box!.clientWidth) return 0;
  const { fontWeight, fontSize, fontFamily } = getComputedStyle(box!);
  const pen = document.createElement('canvas').getContext('2d')!;
  pen.font = `${fontWeight} ${fontSize} ${fontFamily}`;
  const free = box!.getBoundingClientRect().width - pen.measureText('…').width;
  const start = document.createRange();
  start.setStart(letters, 0);
  const widthOf = (length: number) => {
    start.setEnd(letters, length);
    return start.getBoundingClientRect().width;
  };
  let length = 0;
  while (length < letters.length && widthOf(length + 1) <= free) length++;
  // In a box of 100 with dots of 12, 88 are free; letters taking 81 leave 7.
  return free - (length && widthOf(length));
}
