/** Finds a letter that runs from right to left. */
export const rightToLeft =
  /[\p{Script=Hebrew}\p{Script=Arabic}\p{Script=Syriac}\p{Script=Thaana}\p{Script=Nko}\p{Script=Adlam}]/u;
/** The first letter tells. A text without letters has no direction of its own. */
export function directionOf(text: string): 'rtl' | 'ltr' | undefined {
  const letter = /\p{L}/u.exec(text)?.[0];
  if (letter) return rightToLeft.test(letter) ? 'rtl' : 'ltr';
  return undefined;
}
