/*
 * Shows the buttons for a table and tints the cell colour button like the current cell. The colour
 * starts from the prop and then follows the owner's table context, held in local state. Taps go to
 * emitItem with the touch position, which handleTableObjectBarEvent passes on before it opens a
 * panel.
 */
import { useState } from 'react';
import { textsOf } from '../../../i18n';
import { OverflowIcon } from '../../../kit';
import { emitItem, useRefreshedContext, useTableContext } from '../events';
import { CellAlignmentTopIcon, CellBackgroundIcon, DeleteCellsIcon, InsertCellsIcon } from '../icons';
import { TableObjectBarItemKind as Kind } from '../kinds';
import { ObjectBarView } from './ObjectBarView';

const text = textsOf('NoteEditor');

interface Props {
  owner: string;
  /** Of the cell that holds the caret. */
  currentCellColor?: string | null;
}
export function TableObjectBar({ owner, currentCellColor }: Props) {
  // The prop only seeds the state; later colours come in through useTableContext.
  const [cellColor, setCellColor] = useState(currentCellColor);
  // A context that isn't enabled leaves the last colour standing, while an enabled one without a
  // colour clears it, and the icon then falls back to 'transparent'.
  useTableContext(owner, ({ enabled, context }) => {
    if (enabled) setCellColor(context?.value?.tablecellcolor);
  });
  useRefreshedContext(owner);
  const onPress = (kind: string, touchX: number) => emitItem(owner, { kind, touchX });
  return (
    <ObjectBarView
      barItems={[
        {
          identifier: Kind.InsertCells,
          onPress,
          image: InsertCellsIcon,
          label: text('formattingPanelTableInsert'),
        },
        {
          identifier: Kind.Delete,
          onPress,
          image: DeleteCellsIcon,
          label: text('formattingPanelTableDelete'),
        },
        {
          identifier: Kind.CellBackground,
          onPress,
          image: CellBackgroundIcon,
          imageTintColor: cellColor || 'transparent',
          label: text('formattingPanelTableCellColor'),
        },
        {
          identifier: Kind.Alignment,
          onPress,
          image: CellAlignmentTopIcon,
          label: text('formattingPanelTableAlignment'),
        },
        { identifier: Kind.Overflow, onPress, image: OverflowIcon, label: text('objectBarMore') },
      ]}
    />
  );
}
