/*
 * Sends a client event that names the entry point and the notebook; without a guid it logs a
 * warning and sends nothing.
 */
import { logger } from '../../../core/logger';
import { recordClientEvent } from '../../data';

/** Records from which screen a notebook was opened. */
export function recordNotebookViewEvent(entryPoint: string, notebookGuid: string | undefined): void {
  if (notebookGuid)
    recordClientEvent({ category: 'note-list', action: 'view', label: entryPoint, notebookGuid });
  else logger.warn('notebookGuid is expected for event: note-list, label: ', entryPoint);
}
