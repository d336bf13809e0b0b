/** Finds a letter that runs from right to left. */
export const rightToLeft =
  /[\p{Script=Hebrew}\p{Script=Arabic}\p{Script=Syriac}\p{Script=Thaana}\p{Script=Nko}\p{Script=Adlam}\u200F]/u;
/**
 * The first letter tells; as in browsers, so does a flag, or an unseen sign made for this. A text without them has no direction
 * of its own.
 */
export function directionOf(text: string): 'rtl' | 'ltr' | undefined {
  const letter = /[\p{L}\p{Regional_Indicator}\u200E\u200F]/u.exec(text)?.[0];
  if (letter) return rightToLeft.test(letter) ? 'rtl' : 'ltr';
  return undefined;
}
