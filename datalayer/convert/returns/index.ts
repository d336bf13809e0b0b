/**
 * The service may be put back to a backup, and then lacks what came later. What it has lost is still on the devices, which send
 * it again. Only this folder knows how; everybody else calls it at these moments:
 *
 * - Before a change is sent: `settleFirst` for a note, `settlePlaceFirst` for a notebook, tag or saved search,
 *   `settleShortcutsFirst` for the list of shortcuts.
 * - When the service has refused a change: `settleRefused`. When it doesn't know a note: `settleIfLost`.
 * - Before a single node is taken from the service: `holdIfLost`. In chunks, `isOnlyAside` and `staysAlone` tell what to skip.
 * - When something is deleted for good: `rememberDeletion` if it was deleted here, `takeDeletion` if elsewhere. Before a note
 *   leaves a sync context for another reason: `keepLost`.
 * - When a note of somebody else has arrived: `rememberGuestChange`. Before its share goes: `holdGuestsNotes`.
 * - When synchronization visits the service: `holdOwn` and `holdAlone` if that has lost something, and `sendLostAgain` at the end.
 *
 * What the service has lost is _held alone_: it stays as it is here, whatever the service says, until the mutator `sendAgain`
 * has settled it (`sendAgain.ts`). That uses the converters, so it isn't exported here: they import this file.
 */
export { rememberDeletion, takeDeletion } from './deletions';
export {
  holdAlone,
  holdGuestsNotes,
  holdIfLost,
  isHeldAlone,
  keepLost,
  lastCommon,
  paramsOf,
  rememberGuestChange,
  settleFirst,
  settleIfLost,
  settlePlaceFirst,
  staysAlone,
} from './heldAlone';
export { holdOwn } from './holdOwn';
export { isOnlyAside } from './makeRoom';
export { settleRefused } from './refused';
export { sendLostAgain } from './sendLostAgain';
export {
  heldShortcuts,
  rememberShortcutsSent,
  settleShortcuts,
  settleShortcutsFirst,
} from './shortcuts';
