/**
 * What the editor page and its host say to each other.
 *
 * The host fills a sandboxed frame with the page's text and, once the frame has loaded, posts it one message that
 * carries a `MessagePort`. From then on both sides use the port alone: the host sends `PageCommand`s, the page
 * `PageAnswer`s and `PageNotification`s. A later message with another port hands a warm page to a new host; the page
 * then forgets the first port and reports "preloadedWebView" in place of "ready".
 *
 * A command with a `counter` is answered once, with the same `counter`; one without gets no answer. The port keeps the
 * order, so a command sees everything that was sent before it. What is brought from outside the text may wait for the end
 * of a word; it is in the text at the latest when `cleanup` is answered.
 */
export {
  type BlockChanges,
  type Contact,
  type ContactEntry,
  type ContactGroupName,
  socialNetworks,
} from '../../../qdml';
export * from './commands';
export * from './context';
export * from './enumerations';
export * from './messages';
export * from './notifications';
export * from './resources';
export * from './setup';
export * from './shortcuts';
export * from './tasks';
