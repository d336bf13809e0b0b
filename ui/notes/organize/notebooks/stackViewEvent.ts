import { recordClientEvent } from '../../../data';

/** Records from which screen a stack was opened. */
export const recordStackViewEvent = (label: string): void =>
  recordClientEvent({ category: 'note-list', action: 'view', label });
