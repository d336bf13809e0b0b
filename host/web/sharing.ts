/*
 * Hands texts, addresses and files to the browser's share sheet, and saves a file instead where
 * the browser can't share it. Closing the sheet is an ordinary result, not an error. When the
 * browser demands a fresh press, the share sheet reports this to its caller, while sending by
 * email falls back to saving.
 */
import type { ExternalIntents, Files, ShareSheet } from '../types';
import { outsideText } from './addresses';
import { openFile, saveFile } from './localFiles';

/** Returns whether the person has shared it. */
async function share(data: ShareData): Promise<boolean> {
  // Only AbortError, which means that the sheet was closed, becomes false. Both callers handle
  // NotAllowedError themselves, so it has to pass through.
  try {
    await navigator.share(data);
    return true;
  } catch (error) {
    if ((error as Error).name === 'AbortError') return false;
    throw error;
  }
}
/**
 * False also where the browser has `share` but no `canShare`.
 */
const canShare = (data: ShareData): boolean => navigator.canShare?.(data) ?? false;

export const shareSheet = (files: Files): ShareSheet => ({
  isAvailable: 'share' in navigator,
  async open(given) {
    const { title, url, message, filename, mime } = await given;
    let data: ShareData = { ...(title && { title }), ...(url && { url: outsideText(url) }) };
    // Apps that take both would write the address twice.
    if (message && message !== url) data.text = outsideText(message);
    // A file replaces the title, address and text gathered above, since its local address would
    // mean nothing to another app.
    if (url?.startsWith('file:')) {
      const file = await openFile(files, url);
      const shared = new File([file], filename ?? file.name, { type: mime ?? file.type });
      data = { files: [shared] };
      if (!canShare(data)) {
        saveFile(shared, shared.name);
        // The person has the file now, so saving counts as shared.
        return 'shared';
      }
    }
    try {
      return (await share(data)) ? 'shared' : 'dismissed';
    } catch (error) {
      // The caller can ask for another press and open the sheet again.
      if ((error as Error).name === 'NotAllowedError') return 'needsPress';
      throw error;
    }
  },
});

export const externalIntents = (files: Files): ExternalIntents => ({
  isEmailAvailable: async () => true,
  async sendFileByEmail(path, subject) {
    const file = await openFile(files, path);
    // Sent as plain text whatever the file's own type is. The name keeps its ending.
    const shared = new File([file], file.name, { type: 'text/plain' });
    const data = { files: [shared], title: subject };
    // Checked before sharing, so a browser without support saves at once and shows no sheet.
    if (!canShare(data)) return saveFile(shared, shared.name);
    try {
      await share(data);
    } catch (error) {
      // Making the file took longer than the browser remembers a press.
      if ((error as Error).name !== 'NotAllowedError') throw error;
      saveFile(shared, shared.name);
    }
  },
});
