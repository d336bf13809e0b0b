import { createLogger } from '../../../core/logger';
import { type Addition, endAddition, unfinishedAdditions } from '../../data/additions';
import { host } from '../../kit';
import type { CapturedPage } from './pageCamera';

const logger = createLogger('camera');
export const MAKER = 'camera';
/** The camera's pictures, as they are kept until a note has them. */
export interface Taken {
  pictures: readonly CapturedPage[];
  /**
   * The start time of the run that has handed the pictures over. While that run lasts, they are still on their way into a
   * note.
   */
  savedIn?: number;
  /** The start time of the run in which the pictures were taken, or found again. */
  keptIn?: number;
}

/** Call it after notes have taken in pictures. Otherwise their records would count as unsaved data on this device. */
export async function forgetTaken(): Promise<void> {
  const isThere = ({ url }: CapturedPage) => host().files.exists(url);
  const isGone = async ({ work }: Addition) =>
    !(await Promise.all((work as Taken).pictures.map(isThere))).includes(true);
  try {
    for (const { id, addition } of await unfinishedAdditions(MAKER))
      if (await isGone(addition)) await endAddition(id);
  } catch (error) {
    logger.warn('The next start forgets the pictures', error);
  }
}
