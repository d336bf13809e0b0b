import type { Clipboard } from '../types';
import { outsideText } from './addresses';

/** Browsers copy only after a press, and only if the window has the focus. */
const isRefusal = (error: unknown): boolean => (error as Error | null)?.name === 'NotAllowedError';

export const clipboard: Clipboard = {
  async setText(given) {
    if (typeof given !== 'string')
      try {
        const blob = given.then((text) => new Blob([outsideText(text)], { type: 'text/plain' }));
        // This failure is reported by the text itself, which is awaited below.
        blob.catch(() => {});
        await navigator.clipboard.write([new ClipboardItem({ 'text/plain': blob })]);
        return true;
      } catch {
        // Some browsers need the text at once.
      }
    const text = await given;
    try {
      await navigator.clipboard.writeText(outsideText(text));
      return true;
    } catch (error) {
      if (isRefusal(error)) return false;
      throw error;
    }
  },
};
