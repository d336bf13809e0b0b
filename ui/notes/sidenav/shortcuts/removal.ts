/*
 * Removes a shortcut, then records the removal and the time it took. A failed removal is logged
 * and not thrown, so callers may leave the promise unawaited.
 */
import { createLogger } from '../../../../core/logger';
import { recordClientEvent } from '../../../data';
import { removeFromShortcuts } from '../../options';

const logger = createLogger('shortcuts');

/**
 * Keyed by row type. A type without an entry is still removed, but logged instead of recorded.
 */
const categories: Readonly<Record<string, string>> = {
  Note: 'note',
  Notebook: 'notebook',
  Workspace: 'space',
  Stack: 'notebook-stack',
  Tag: 'tag',
  SavedSearch: 'search',
};
/** The list follows the shortcuts, so the row disappears by itself. */
export async function removeShortcut(sourceID: string, type: string): Promise<void> {
  // Taken before the wait, so that loadTime covers it.
  const start = Date.now();
  try {
    await removeFromShortcuts(sourceID);
  } catch (error) {
    logger.error('Error removing shortcut:', sourceID, error);
  }
  const category = categories[type];
  if (category)
    recordClientEvent({
      category,
      action: 'remove-shortcut',
      label: 'main-nav>shortcuts>swipe',
      loadTime: Date.now() - start,
    });
  else logger.error('Shortcut section type not expected for GA event: ', type);
}
