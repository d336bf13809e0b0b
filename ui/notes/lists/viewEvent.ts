import { logger } from '../../../core/logger';
import { recordClientEvent } from '../../data';

/** Tells from where somebody came to a notebook's notes. */
export function recordNotebookViewEvent(entryPoint: string, notebookGuid: string | undefined): void {
  if (notebookGuid)
    recordClientEvent({ category: 'note-list', action: 'view', label: entryPoint, notebookGuid });
  else logger.warn('notebookGuid is expected for event: note-list, label: ', entryPoint);
}
