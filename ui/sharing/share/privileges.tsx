/*
 * Gives each of the three rights its text and icon, and builds the action sheet rows from which
 * one is chosen. Each row keeps its own mark as state and subscribes to the listener while it is
 * mounted, so `updatePrivilegeSelection` moves the mark without new options being built.
 */
import { SquarePen } from 'lucide-react-native';
import { useEffect, useState } from 'react';
import { MembershipPrivilege } from '../../data/schemaEnums.generated';
import { textsOf } from '../../i18n';
import { type ActionSheetOption, ActionSheetRowTitle, EditIcon, EyeIcon, icon } from '../../kit';
import { drawnRow } from '../../notes/options';

const text = textsOf('ShareScreen');
const { Read, Edit, Manage } = MembershipPrivilege;

const ManageIcon = icon(SquarePen);
const looksOf = {
  [Read]: { key: 'privilegeCanView', image: EyeIcon },
  [Edit]: { key: 'privilegeCanEdit', image: EditIcon },
  [Manage]: { key: 'privilegeCanEditAndInvite', image: ManageIcon },
} as const;

export const privilegeText = (privilege: MembershipPrivilege): string => text(looksOf[privilege].key);
export const privilegeIcon = (privilege: MembershipPrivilege) => looksOf[privilege].image;

type Observer = (privilege: MembershipPrivilege) => void;
/** Tells the rows of an open sheet which right is the chosen one now. */
export class PrivilegeSelectionListener {
  /**
   * One observer for each key: subscribing again under the same key replaces the earlier one. Two
   * open sheets therefore need a listener each.
   */
  private readonly observers = new Map<string, Observer>();
  subscribe(key: string, observer: Observer): void {
    this.observers.set(key, observer);
  }
  unsubscribe(key: string): void {
    this.observers.delete(key);
  }
  updatePrivilegeSelection(privilege: MembershipPrivilege): void {
    for (const observer of this.observers.values()) observer(privilege);
  }
}

interface RowProps {
  privilege: MembershipPrivilege;
  /**
   * Read only at the first render; later changes come through the listener.
   */
  initiallySelected: boolean;
  selectionListener: PrivilegeSelectionListener;
  onPress(): void;
}
function PrivilegeChangeActionSheetRow({
  privilege,
  initiallySelected,
  selectionListener,
  onPress,
}: RowProps) {
  const [isSelected, setIsSelected] = useState(initiallySelected);
  const { key, image } = looksOf[privilege];
  useEffect(() => {
    // Every row hears the chosen right and compares it with its own. After Edit is chosen, the
    // Read row turns its mark off and the Edit row turns its mark on.
    selectionListener.subscribe(key, (selected) => setIsSelected(selected === privilege));
    return () => selectionListener.unsubscribe(key);
  }, [selectionListener, key, privilege]);
  return <ActionSheetRowTitle title={text(key)} image={image} isSelected={isSelected} onPress={onPress} />;
}

/** A row for each right. The sheet stays open, and its mark follows the listener. */
export const privilegeOptions = (
  current: MembershipPrivilege,
  selectionListener: PrivilegeSelectionListener,
  onChoose: (privilege: MembershipPrivilege) => void,
): ActionSheetOption[] =>
  ([Read, Edit, Manage] as const).map((privilege) => ({
    ...drawnRow(
      { [Read]: 'CanView', [Edit]: 'CanEdit', [Manage]: 'CanManage' }[privilege],
      PrivilegeChangeActionSheetRow,
      { privilege, initiallySelected: privilege === current, selectionListener },
    ),
    // This only reports the choice. The marks move when `updatePrivilegeSelection` is called with
    // the new right.
    onPress: () => onChoose(privilege),
  }));
