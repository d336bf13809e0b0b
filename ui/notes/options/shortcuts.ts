import { isLimitReached } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import { lexoRank } from '../../../core/ranks';
import { shortcutCreateMutation, shortcutRemoveMutation, shortcutsQuery } from '../../data';
import { textsOf } from '../../i18n';
import { showAlert } from '../../kit';

const logger = createLogger('shortcuts');
const text = textsOf('Actions');

/** Adds a note, notebook, stack, space, tag or saved search behind the last shortcut; answers null when that failed. */
export async function addShortcut(sourceId: string) {
  try {
    const shortcuts = await shortcutsQuery.execute();
    const weight = lexoRank(shortcuts?.list?.at(-1)?.sortOrder ?? '', '');
    const result = await shortcutCreateMutation.execute({ source: sourceId, weight });
    logger.info('Created shortcut:', result, sourceId);
    return result;
  } catch (error) {
    logger.error('Error creating shortcut:', sourceId, error);
    if (isLimitReached(error)) showAlert(text('shortcutsFullTitle'), text('shortcutsFullMessage'));
    return null;
  }
}

export async function isShortcut(sourceId: string): Promise<boolean> {
  const shortcuts = await shortcutsQuery.execute();
  return shortcuts?.list?.some(({ source }) => source?.id === sourceId) ?? false;
}

/** Answers false when there was no shortcut. If removing it fails, this throws, and the caller has to tell the user. */
export async function removeFromShortcuts(sourceId: string) {
  let id: string | undefined;
  try {
    const shortcuts = await shortcutsQuery.execute();
    id = shortcuts?.list?.find(({ source }) => source?.id === sourceId)?.id;
  } catch (error) {
    logger.error('Error removing shortcut:', sourceId, error);
  }
  if (id === undefined) return false;
  const removal = shortcutRemoveMutation.execute({ id });
  logger.info('Removed shortcut:', sourceId);
  return removal;
}
