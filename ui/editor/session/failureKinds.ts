import { causesOf } from '../../../core/errors';

export const isNotFoundError = (error: Error): boolean =>
  causesOf(error).some(({ name }) => name === 'NotFoundError');
/** The user may no longer write in the note. */
export const isPermissionError = (error: Error): boolean =>
  causesOf(error).some(({ name }) => name === 'PermissionError');
