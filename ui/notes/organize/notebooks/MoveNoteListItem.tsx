/*
 * Draws one row of the list of places: a space, a stack, a notebook, or the offer to create one.
 * usePrivilege subscribes to the rights and share count of a real space or notebook, and the
 * answer settles whether the row is disabled and which small icons follow its label. Presses go
 * through useKeptPress, which is told whether that answer is known yet.
 */
import { useEffect } from 'react';
import { createLogger } from '../../../../core/logger';
import { useSubscription } from '../../../data';
import {
  CheckIcon,
  type IconComponent,
  LockIcon,
  NotebookIcon,
  PeopleIcon,
  PlaceRow,
  PlusIcon,
  SpaceIcon,
  StackIcon,
  useKeptPress,
  useTheme,
} from '../../../kit';
import type { ContainerItem, ContainerType } from './containerSections';
import { notebookShareCountAndPrivilegeQuery, spaceShareCountAndPrivilegeQuery } from './documents';

const logger = createLogger('ui');
/**
 * The width of one level: a row with nestedValue 2 is indented by 55, one with 0 not at all.
 */
const indent = 27.5;
const icons: Record<ContainerType, IconComponent> = {
  Workspace: SpaceIcon,
  Stack: StackIcon,
  Notebook: NotebookIcon,
};

/** Whether a note may be put there, undefined until it is known, and who else sees it. */
function usePrivilege(id: string, type: ContainerType, isNew: boolean) {
  const isSpace = type === 'Workspace';
  const query = isSpace ? spaceShareCountAndPrivilegeQuery : notebookShareCountAndPrivilegeQuery;
  // A stack holds only notebooks, and each of these is asked about itself.
  const isAsked = !isNew && type !== 'Stack';
  // Rows that need no answer skip the query instead of the hook, because hooks must run in the
  // same order on each render.
  const { data, error } = useSubscription(query, { id }, { skip: !isAsked, isOneOfMany: true });
  useEffect(() => {
    if (error) logger.error(`Could not get ${isSpace ? 'share count of space' : 'label of row'}: `, error);
  }, [error, isSpace]);
  if (!isAsked) return { canCreateNote: true, shareCount: 0 };
  // Data wins over an error. An error alone gives false, so the place is refused, and with neither
  // the value stays undefined, meaning not known yet.
  return {
    canCreateNote: data?.CommandPolicy.canCreateNote ?? (error && false),
    shareCount: data?.shareCount ?? 0,
  };
}

interface Props extends Omit<ContainerItem, 'key' | 'onPress'> {
  searchText: string;
  /** Disables places where the user may not add notes. */
  allowDisable: boolean;
  isSectionEnd?: boolean;
  onToggleExpand(id: string, isExpanded: boolean): void;
  onPress(id: string, label: string, kind: 'notebook' | 'space'): void;
}
export function MoveNoteListItem({
  id,
  type,
  label,
  isCurrent,
  isExpanded,
  onToggleExpand,
  nestedValue,
  isCreateNewSpace = false,
  isCreateNewNotebook = false,
  canExpand,
  onPress,
  searchText,
  showDivider = true,
  allowDisable,
  isSectionEnd = false,
}: Props) {
  const { selectionColor, disabledColor, list } = useTheme();
  const isNew = isCreateNewNotebook || isCreateNewSpace;
  const { canCreateNote, shareCount } = usePrivilege(id, type, isNew);
  // Compares with false, so a row whose answer is still pending is not drawn as disabled.
  const isRefused = allowDisable && canCreateNote === false;
  const toggle = () => onToggleExpand(id, isExpanded);
  // Without allowDisable the answer can't refuse a press, so there is nothing to wait for.
  const isKnown = !allowDisable || canCreateNote !== undefined;
  const [press] = useKeptPress(isKnown, () => {
    if (isRefused) return;
    // A stack is no target for a note; a press on it opens or closes it instead.
    if (type === 'Stack') toggle();
    else onPress(id, label, type === 'Notebook' ? 'notebook' : 'space');
  });
  return (
    <PlaceRow
      Icon={isNew ? PlusIcon : isCurrent ? CheckIcon : icons[type]}
      label={label}
      searchText={isNew ? '' : searchText}
      tint={
        isNew ? list.creationTitleColor : isCurrent ? selectionColor : isRefused ? disabledColor : undefined
      }
      indent={indent * nestedValue}
      divider={isSectionEnd ? 'row' : showDivider ? 'label' : 'none'}
      isSelected={isNew || type === 'Stack' ? undefined : isCurrent}
      isDisabled={isRefused}
      onPress={press}
      isExpanded={isExpanded}
      onToggleExpand={canExpand ? toggle : undefined}
    >
      {shareCount > 1 && <PeopleIcon size={16} />}
      {isRefused && label !== '' && <LockIcon size={16} color={disabledColor} />}
    </PlaceRow>
  );
}
