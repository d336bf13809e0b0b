import { CircleMinus } from 'lucide-react-native';
import { createLogger } from '../../../../../core/logger';
import type { OpenRoute } from '../../../../base/navigation';
import {
  type Answered,
  allTagsWithHierarchyQuery,
  tagCountQuery,
  tagLabelQuery,
  tagMemberships,
  tagSharedQuery,
  userServiceLevelQuery,
} from '../../../../data';
import { UserServiceLevel } from '../../../../data/schemaEnums.generated';
import { textsOf } from '../../../../i18n';
import { type ActionSheetOption, EditIcon, icon, MoveIcon, TrashIcon } from '../../../../kit';
import { drawnRow, ToggleShortcutActionSheetRow } from '../../../options';
import { confirmRemoveTagFromAllNotes, startTagDelete } from './deletion';

const logger = createLogger('tags');
const text = textsOf('Actions');
const RemoveTagIcon = icon(CircleMinus);

/** With whom the tag's notes are shared. If that can't be read, the tag counts as the user's own. */
async function notesOf(id: string): Promise<Answered<typeof tagSharedQuery>> {
  try {
    return await tagSharedQuery.execute({ id });
  } catch (error) {
    logger.error('Failed to read whether the tag is shared', error);
    return [];
  }
}
/** Undefined if it can't be read. */
async function isSharedWithBusiness(id: string): Promise<boolean | undefined> {
  try {
    const [first] = await tagMemberships.execute({ id });
    return !!first?.memberships.some(({ recipientType }) => recipientType === 'BUSINESS');
  } catch (error) {
    logger.error('Failed to read the memberships of the tag', error);
    return undefined;
  }
}

interface Surroundings {
  push: OpenRoute;
  /** Ends the edit mode of the list, once the tag has its new name. */
  stopEditMode?: () => void;
}
/** Opens what can be done with one tag. */
export async function showTagOptions(
  id: string,
  label: string,
  { push, stopEditMode }: Surroundings,
): Promise<void> {
  const [count, serviceLevel, tags, notes, sharedWithBusiness] = await Promise.all([
    tagCountQuery.execute(),
    userServiceLevelQuery.execute(),
    allTagsWithHierarchyQuery.execute(),
    notesOf(id),
    isSharedWithBusiness(id),
  ]);
  const isBusiness = serviceLevel === UserServiceLevel.Business;
  const tag = tags.find((one) => one.id === id);
  /** The tag has come with things that others share, and only they can change it. */
  const isForeign = !!tag && !tag.isPersonal && !tag.isBusiness;
  // A tag counts as shared if its first note is. In a business, sharing with all members doesn't count.
  const shared = isForeign || (notes[0]?.shareCount ?? 0) > (isBusiness ? 2 : 0);
  const data: ActionSheetOption[] = [
    drawnRow('shortcuts', ToggleShortcutActionSheetRow, { shortcutLabelQuery: tagLabelQuery, node: { id } }),
    {
      key: 'moveTagAction',
      title: text('moveTagsActionTitle'),
      image: MoveIcon,
      isDisabled: count <= 1 || isBusiness || shared,
      isDivider: true,
      onDismissAfterPress: () => push('TagMoveStack', { tagID: id }),
    },
    {
      key: 'renameTagActionTitle',
      title: text('renameTagActionTitle'),
      image: EditIcon,
      isDisabled: isBusiness || isForeign,
      onDismissAfterPress: () => push('TagEditingStack', { tagID: id, stopEditMode }),
    },
    {
      key: 'removeTagAction',
      title: text('removeTagActionTitle'),
      image: RemoveTagIcon,
      isDisabled: notes.length > 0 && !notes.some(({ CommandPolicy }) => CommandPolicy.canTag),
      onDismissAfterPress: () => void confirmRemoveTagFromAllNotes(id, label),
    },
  ];
  if (sharedWithBusiness !== undefined)
    data.push({
      key: 'deleteTagAction',
      title: text('deleteTagActionTitle'),
      image: TrashIcon,
      isDestructive: true,
      isDisabled: shared || isBusiness || sharedWithBusiness,
      onDismissAfterPress: () => void startTagDelete(id, label),
    });
  push('ActionSheet', { sections: [{ key: 'main-options', data }] });
}
