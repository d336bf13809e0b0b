import { isLimitReached } from '../../../../core/errors';
import { createLogger } from '../../../../core/logger';
import { createTagMutation, reasonOf } from '../../../data';
import { I18NTable, translate } from '../../../i18n';
import { showToast } from '../../../kit';
import { cleanName } from '../NameForm';

const logger = createLogger('tags');

/** No tag’s name may have a comma. */
export const hasComma = (name: string): boolean => name.includes(',');

/**
 * Answers the new tag's id. If that fails, tells the user and answers undefined. Say if the tag is meant for a note, which may
 * be still to come: all colleagues see the others.
 */
export async function createTag(
  name: string,
  meant: { noteID?: string; isForNote?: true } = {},
): Promise<string | undefined> {
  const tagName = cleanName(name);
  try {
    const id = await createTagMutation.execute({ tagName, ...meant });
    if (!id) throw new Error('The new tag has no id');
    logger.info('Tag created:', `<${id}>:`, tagName);
    return id;
  } catch (error) {
    logger.error('Failed to create tag:', tagName, '->', error);
    const failed = translate(I18NTable.Errors, 'errorMessage_TagCreationFailed');
    showToast({ data: isLimitReached(error) ? reasonOf(error) : failed, isLasting: true });
    return undefined;
  }
}
