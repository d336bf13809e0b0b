/*
 * Replaces the clipboard, sharing, mail, opening of files and the cache of resources with lists
 * and sets in one object. Tests fill it to decide how calls turn out, and look in it for what the
 * app has handed over. No real files are involved: a path is a text made from the address, such as
 * "file of" and the address, so tests can tell where it came from. Downloads report their end
 * through the events that the caller passes in.
 */
import {
  type CachedResources,
  type Clipboard,
  type CopyResult,
  type EditorHelper,
  type Events,
  type ExternalIntents,
  type PasteboardContent,
  ResourceCacheEventNotification,
  type ShareContent,
  type ShareSheet,
} from '../types';

/** Clipboard, files and other apps. Tests set what is there, and see what the app has handed over. */
export function fakeExchange(events: Events) {
  const exchange = {
    pasteboard: {} as PasteboardContent,
    shared: [] as ShareContent[],
    /** Whether the person sends on what is shared. */
    isDismissed: false,
    /** Whether the device asks for another press when the content to copy or share is ready. */
    needsPress: false,
    mailed: [] as string[],
    /** Files shown outside the app. */
    opened: [] as string[],
    /** Names of the files saved among the person's own. */
    saved: [] as string[],
    drawings: new Set<string>(),
    cached: new Set<string>(),
    downloading: new Set<string>(),
    unavailable: new Set<string>(),
  };
  const clipboard: Clipboard = {
    async setText(text) {
      const plain = await text;
      // Checked after the text is ready, as the press is asked for only then. The clipboard keeps
      // its old content.
      if (exchange.needsPress) return false;
      exchange.pasteboard = { plain };
      return true;
    },
  };
  const editorHelper: EditorHelper = {
    temporaryDirectory: 'cache/editor',
    isInkResource: async (path) => exchange.drawings.has(path),
    async copyToPasteboard(content: CopyResult) {
      const paths = content.resources?.map(({ url }) => `file of ${url}`);
      // Replaces all of the earlier content. The paths are added only if the copy has a list of
      // resources, so otherwise there is no such key.
      exchange.pasteboard = { ...content, ...(paths && { paths }) };
    },
    pasteboardContent: async () => exchange.pasteboard,
    actionViewIntent: async (path) => void exchange.opened.push(path),
  };
  const shareSheet: ShareSheet = {
    isAvailable: true,
    async open(given) {
      const content = await given;
      // Needing a press comes before being dismissed if both are set. In either case nothing is
      // added to what was shared.
      if (exchange.needsPress) return 'needsPress';
      if (exchange.isDismissed) return 'dismissed';
      exchange.shared.push(content);
      return 'shared';
    },
  };
  const externalIntents: ExternalIntents = {
    isEmailAvailable: async () => true,
    sendFileByEmail: async (path) => void exchange.mailed.push(path),
  };
  const resourceCache: CachedResources = {
    getCachedResourceForUrl: async (uri) => ({ uri, release() {} }),
    getBlob: async (uri) => new Blob([uri]),
    isItemCachedForURL: async (url) => exchange.cached.has(url),
    isDownloadingURL: async (url) => exchange.downloading.has(url),
    downloadAndCacheURL(url) {
      // Decided at the call, so a change to the unavailable addresses after it doesn't alter the
      // outcome.
      const type = exchange.unavailable.has(url) ? 'download-error' : 'finished-downloading';
      // Waits until the running code is done, so a caller that starts listening right after the
      // call still hears the event.
      queueMicrotask(() => {
        // Has to come before the event, so that listeners who ask whether the address is cached
        // are told yes.
        if (type === 'finished-downloading') exchange.cached.add(url);
        events.emit(ResourceCacheEventNotification, { type, url });
      });
    },
    // A missing address is returned as it is, without becoming a path.
    resolvedPathForURL: async (url) => url && `file of ${url}`,
    getNameFromUri: async (uri) => uri.split('/').at(-1)!,
    moveFileToDirectory: async (uri) => uri.replace('content://', 'cache/'),
    async saveResourceToLocalStorage(_url, name) {
      exchange.saved.push(name);
      return true;
    },
  };
  return { exchange, clipboard, editorHelper, shareSheet, externalIntents, resourceCache };
}
