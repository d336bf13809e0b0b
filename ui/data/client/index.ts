export { MultiError } from '../../../core/errors';
export { Priority } from '../../../core/priority';
export {
  connector,
  type Doc,
  destroyWatcherCache,
  eventsOverIPCDestination,
  execute,
  gql,
  type Live,
  markUserEvent,
  observe,
  observeV2,
  recordSession,
  type Variables,
} from './client';
export { VelloraWorkerIPC } from './ipc';
export { useSubscription } from './useSubscription';
