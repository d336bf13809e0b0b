/** The messages between the page and the data layer's worker: JSON texts of this form in both directions. */
import type { SerializedError } from '../core/errors';

export const IPCMessageID = {
  HELLO: 'HELLO',
  GOODBYE: 'GOODBYE',
  GET_DATA: 'GET_DATA',
  SET_SUB_ACTIVE: 'SET_SUB_ACTIVE',
  PAUSE_SUBSCRIPTIONS: 'PAUSE_SUBSCRIPTIONS',
  UNSUBSCRIBE: 'UNSUBSCRIBE',
  CLEAR_GRAPH: 'CLEAR_GRAPH',
  START_UPLOAD: 'START_UPLOAD',
  UPLOAD_CHUNK: 'UPLOAD_CHUNK',
  FINISH_UPLOAD: 'FINISH_UPLOAD',
  CANCEL_UPLOAD: 'CANCEL_UPLOAD',
  UPLOAD_FILE: 'UPLOAD_FILE',
  RECORD_TRACE_EVENTS: 'RECORD_TRACE_EVENTS',
  REQUEST_START_TRACING: 'REQUEST_START_TRACING',
  REQUEST_STOP_TRACING: 'REQUEST_STOP_TRACING',
  SET_LOG_LEVEL: 'SET_LOG_LEVEL',
  RESUBSCRIBE: 'RESUBSCRIBE',
  WATCHER_UPDATE: 'WATCHER_UPDATE',
  VELLORA_EVENT: 'VELLORA_EVENT',
  START_TRACING: 'START_TRACING',
  STOP_TRACING: 'STOP_TRACING',
} as const;
export type IPCMessageID = (typeof IPCMessageID)[keyof typeof IPCMessageID];

export const VelloraEvent = {
  START_SYNCING_WITH_AUTH: 'START_SYNCING_WITH_AUTH',
  BOOTSTRAP_SYNC_FINISHED: 'BOOTSTRAP_SYNC_FINISHED',
  SEARCH_INDEX_UPDATED: 'SEARCH_INDEX_UPDATED',
} as const;
export type VelloraEvent = (typeof VelloraEvent)[keyof typeof VelloraEvent];

export interface Envelope {
  sender: string;
  message: {
    action: IPCMessageID;
    /** Chosen by the page; a reply repeats it, a push has none. */
    id?: number;
    data?: unknown;
    result?: unknown;
    /** A failure of the bridge or of the operation; what a document runs into stands in `Answer.errors`. */
    error?: SerializedError;
  };
}

/** The result of `GET_DATA`. The `newData` of `WATCHER_UPDATE` is an `Update` of it. */
export interface Answer {
  data?: Record<string, unknown> | null;
  /** The deciding one first. */
  errors?: SerializedError[];
  /** A part of the data is older than it should be; a fresh answer follows. */
  isStale: boolean;
}

export interface GetData {
  query: string;
  vars?: Record<string, unknown>;
  priority?: string;
  debugTrace?: unknown;
  /** Present: the answer stays live until `UNSUBSCRIBE`. */
  watcherGuid?: string;
}
