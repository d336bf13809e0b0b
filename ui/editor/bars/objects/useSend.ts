import { useCallback } from 'react';
import { emitItem } from '../events';

/** Reports a tap under the bar's own id. */
export const useSend = (owner: string) => useCallback((kind: string) => emitItem(owner, { kind }), [owner]);
