/**
 * The messages between the editor page and its host.
 *
 * The host fills a sandboxed frame with the page and, once it has loaded, posts one message that carries a `MessagePort`.
 * From then on both sides only use the port: the host sends `PageCommand`s, the page `PageAnswer`s and `PageNotification`s.
 * A later message with another port hands a warm page to a new host. The page then forgets the first port, and reports
 * "preloadedWebView" in place of "ready".
 *
 * A command with a `counter` is answered once, with the same `counter`. One without gets no answer. Commands are carried out
 * in their order. Only additions from outside the text may wait for the end of a word; all of them are in the text when
 * `cleanup` is answered.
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
