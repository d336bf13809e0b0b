import { recordClientEvent } from '../../../data';

/** Tells from where somebody came to a stack's notes. */
export const recordStackViewEvent = (label: string): void =>
  recordClientEvent({ category: 'note-list', action: 'view', label });
