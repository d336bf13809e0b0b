/*
 * Draws the panels for inserting, deleting, colouring and aligning parts of a table. The panels
 * don't change the note themselves: a pressed row emits an item under the `owner` it was given,
 * and whoever listens for that owner does the work. The colour and alignment panels also keep a
 * mark on the current choice, which starts from a prop and then follows the table context rather
 * than the press.
 */
import { useState } from 'react';
import { View } from 'react-native';
import type { CommonEditorTableVerticalAlignment } from '../../../pages/editor/protocol';
import { textsOf } from '../../i18n';
import { TrashIcon } from '../../kit';
import { emitItem, useTableContext } from '../bars/events';
import {
  CellAlignmentBottomIcon,
  CellAlignmentMiddleIcon,
  CellAlignmentTopIcon,
  DeleteColumnIcon,
  DeleteRow,
  InsertBottomIcon,
  InsertLeftIcon,
  InsertRightIcon,
  InsertTopIcon,
  RemoveFormatIcon,
} from '../bars/icons';
import { ColorPickerRow } from './ColorPickerRow';
import { PanelRow } from './PanelRow';
import { NoColorRow } from './Swatch';

const text = textsOf('NoteEditor');

/**
 * The values are the `action` strings that `insertions` repeats as literals, so a changed value
 * must be changed in both places.
 */
export const TableInsertPanelAction = {
  InsertColumnLeft: 'left',
  InsertColumnRight: 'right',
  InsertRowTop: 'top',
  InsertRowBottom: 'bottom',
} as const;
export type TableInsertPanelAction = (typeof TableInsertPanelAction)[keyof typeof TableInsertPanelAction];

export const TableDeletePanelAction = {
  DeleteColumns: 'columns',
  DeleteRows: 'rows',
  DeleteTable: 'table',
} as const;
export type TableDeletePanelAction = (typeof TableDeletePanelAction)[keyof typeof TableDeletePanelAction];

/**
 * The order here is the order of the rows. `action` also serves as the React key, so it must stay
 * unique within the list.
 */
const insertions = [
  { action: 'left', title: 'objectBarInsertColumnLeft', icon: InsertLeftIcon },
  { action: 'right', title: 'objectBarInsertColumnRight', icon: InsertRightIcon },
  { action: 'top', title: 'objectBarInsertRowTop', icon: InsertTopIcon },
  { action: 'bottom', title: 'objectBarInsertRowBottom', icon: InsertBottomIcon },
] as const;

export function TableInsertPanel({ owner }: { owner: string }) {
  return (
    <View>
      {insertions.map(({ action, title, icon }) => (
        <PanelRow key={action} icon={icon} title={text(title)} onPress={() => emitItem(owner, { action })} />
      ))}
    </View>
  );
}

const deletions = [
  { action: 'columns', title: 'objectBarDeleteColumns', icon: DeleteColumnIcon },
  { action: 'rows', title: 'objectBarDeleteRows', icon: DeleteRow },
  { action: 'table', title: 'objectBarDeleteTable', icon: TrashIcon },
] as const;

export function TableDeletePanel({ owner }: { owner: string }) {
  return (
    <View>
      {deletions.map(({ action, title, icon }) => (
        <PanelRow
          key={action}
          icon={icon}
          title={text(title)}
          isDestructive
          onPress={() => emitItem(owner, { action })}
        />
      ))}
    </View>
  );
}

/**
 * Row `row` takes the colours from `row * 6` up to, but not including, `(row + 1) * 6`: row 1 gets
 * indexes 6 to 11. Four rows are drawn, so colours from index 24 on don't appear, and a shorter
 * palette leaves the last rows partly filled or empty.
 */
const colorsInRow = 6;

interface CellColorProps {
  owner: string;
  cellColors: readonly string[];
  currentCellColor: string | null;
}
export function TableCellColorPanel({ owner, cellColors, currentCellColor }: CellColorProps) {
  // The prop gives just the first value. If it changes while the panel is mounted, the mark stays
  // until the context reports a colour.
  const [marked, setMarked] = useState(currentCellColor);
  useTableContext(owner, ({ context }) => {
    // A context without a value keeps the last mark. An empty or absent colour becomes null, which
    // marks the automatic row.
    if (context?.value) setMarked(context.value.tablecellcolor || null);
  });
  return (
    <View role="radiogroup" aria-label={text('formattingPanelTableCellColor')}>
      <NoColorRow
        icon={RemoveFormatIcon}
        title={text('colorPanelAuto')}
        isMarked={!marked}
        onPress={() => emitItem(owner, { color: null })}
      />
      {[0, 1, 2, 3].map((row) => (
        <ColorPickerRow
          key={row}
          owner={owner}
          colorPalette={cellColors.slice(row * colorsInRow, (row + 1) * colorsInRow)}
          currentColor={marked}
        />
      ))}
    </View>
  );
}

/**
 * `top` and `bottom` are also actions of the insert panel, so the emitted payload alone doesn't
 * tell an alignment from an insertion.
 */
export const alignments = [
  { action: 'top', title: 'objectBarAlignItemTop', icon: CellAlignmentTopIcon },
  { action: 'middle', title: 'objectBarAlignItemCenter', icon: CellAlignmentMiddleIcon },
  { action: 'bottom', title: 'objectBarAlignItemBottom', icon: CellAlignmentBottomIcon },
] as const;

interface AlignmentProps {
  owner: string;
  currentAlignment?: CommonEditorTableVerticalAlignment;
}
export function TableAlignmentPanel({ owner, currentAlignment }: AlignmentProps) {
  const [marked, setMarked] = useState(currentAlignment);
  useTableContext(owner, ({ context }) => {
    // An absent alignment clears the mark, since no action equals undefined.
    if (context?.value) setMarked(context.value.tableverticalalign);
  });
  return (
    <View role="radiogroup" aria-label={text('formattingPanelTableAlignment')}>
      {alignments.map(({ action, title, icon }) => (
        <PanelRow
          key={action}
          icon={icon}
          title={text(title)}
          isCurrent={action === marked}
          onPress={() => emitItem(owner, { action })}
        />
      ))}
    </View>
  );
}
