export { MultiError } from '../../../core/errors';
export { Priority } from '../../../core/priority';
export {
  type Answered,
  connector,
  type Doc,
  destroyWatcherCache,
  eventsOverIPCDestination,
  type Followed,
  followed,
  followFull,
  type Given,
  gql,
  gqlFromParts,
  isGone,
  type Live,
  markUserEvent,
  observe,
  observeV2,
  recordSession,
  type Variables,
} from './client';
export { VelloraWorkerIPC } from './ipc';
export { type Following, useSubscription } from './useSubscription';
