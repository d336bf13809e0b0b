/*
 * Lets the user choose a vertical alignment from a sublist, sharing its entries and their order
 * with the table panels. Unlike the panels that wait for a context, it moves the check mark itself
 * on a press.
 */
import { useState } from 'react';
import type { CommonEditorTableVerticalAlignment } from '../../../pages/editor/protocol';
import { textsOf } from '../../i18n';
import { ActionSheetSublist, useTheme } from '../../kit';
import { alignments } from './tablePanels';

const text = textsOf('NoteEditor');
/**
 * The items carry only their index as key; title, icon and action are looked up in alignments by
 * that index.
 */
const items = alignments.map((_, key) => ({ key }));

interface Props {
  currentAlignment?: CommonEditorTableVerticalAlignment;
  setVerticalAlignment(alignment: CommonEditorTableVerticalAlignment): void;
}

/** The same choice as the panel's, within the row of an action sheet. */
export function TableAlignmentPicker({ currentAlignment, setVerticalAlignment }: Props) {
  const { actionMenu } = useTheme();
  // An alignment that is absent or unknown gives -1, which is raised to 0, so the first entry is
  // checked.
  const [checked, setChecked] = useState(() =>
    Math.max(
      0,
      alignments.findIndex(({ action }) => action === currentAlignment),
    ),
  );
  return (
    <ActionSheetSublist
      items={items}
      titleForRow={(index) => text(alignments[index]!.title)}
      imageForRow={(index) => {
        const Icon = alignments[index]!.icon;
        return <Icon color={actionMenu.textColor} />;
      }}
      selectedOptions={[checked]}
      onPressRow={(index) => {
        setVerticalAlignment(alignments[index]!.action);
        setChecked(index);
      }}
    />
  );
}
