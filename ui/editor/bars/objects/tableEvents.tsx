/*
 * Carries out taps in the table bar: four kinds open a panel, overflow opens a menu of commands,
 * and refreshcontext calls contextChanged on the bars. The menu rows are built from the context at
 * the moment of opening, and they send their commands through change, which switches view mode off
 * first. Only the marked alignment is kept up to date afterwards.
 */
import type { PageFunctionName, PageFunctions } from '../../../../pages/editor/protocol';
import { NoteEventEntryPoint } from '../../../data';
import { textsOf } from '../../../i18n';
import { type ActionSheetOption, TrashIcon } from '../../../kit';
import { EditorPanel } from '../../panels/EditorPanel';
import { TableAlignmentPicker } from '../../panels/TableAlignmentPicker';
import type { Editor } from '../../screen/Editor';
import { emitItem, FormattingPanelModalOwner } from '../events';
import {
  CellAlignmentTopIcon,
  DeleteColumnIcon,
  DeleteRow,
  FitWidthIcon,
  InsertBottomIcon,
  InsertLeftIcon,
  InsertRightIcon,
  InsertTopIcon,
  MergeCellsIcon,
  UnmergeCells,
} from '../icons';
import type { TableObjectBarItemKind } from '../kinds';
import { showSections } from './objectEvents';

const text = textsOf('NoteEditor');
const objectBar = NoteEventEntryPoint.ObjectBar;

export function handleTableObjectBarEvent(
  editor: Editor,
  { kind, touchX }: { kind: TableObjectBarItemKind; touchX?: number },
): void {
  const { page, bars } = editor;
  if (!page) return;
  // Emitted before the switch, so the new position is out before a panel opens. Events that carry
  // no touch position skip it.
  if (touchX) emitItem(FormattingPanelModalOwner, { kind: 'update-position', touchX });
  switch (kind) {
    case 'insertcells':
      bars.showPanelOrPopover(EditorPanel.TableInsert, true);
      break;
    case 'delete':
      bars.showPanelOrPopover(EditorPanel.TableDelete, true);
      break;
    case 'cellbackground':
      bars.showPanelOrPopover(EditorPanel.TableCellColor, true);
      break;
    case 'alignment':
      bars.showPanelOrPopover(EditorPanel.TableAlignment, true);
      break;
    case 'overflow':
      showSections(editor, [{ key: 'overflow', title: null, data: tableOptions(editor) }]);
      break;
    // No button of TableObjectBar carries this kind.
    case 'refreshcontext':
      bars.contextChanged();
      break;
  }
}

function tableOptions(editor: Editor): ActionSheetOption[] {
  // With no current context the menu can still be built: alignment starts at top, and merging and
  // unmerging are disabled because enabled is undefined.
  const { context, enabled } = editor.bars.currentContext ?? {};
  /** Stays up to date while the menu is open. */
  let alignment = context?.table?.value.tableverticalalign ?? 'top';
  // F ties the arguments to the command, so a call with the wrong ones doesn't compile. The page
  // is looked up at each call, and if there is none by then, nothing is sent.
  const change = <F extends PageFunctionName>(command: F, ...args: Parameters<PageFunctions[F]>) => {
    editor.page?.send('setViewMode', false);
    editor.page?.send(command, ...args);
  };
  // Keyed by the alignment values that the context and the picker use; middle is labelled with the
  // center text.
  const alignmentTitles = {
    top: 'objectBarAlignOptionTop',
    middle: 'objectBarAlignOptionCenter',
    bottom: 'objectBarAlignOptionBottom',
  } as const;
  return [
    {
      key: 'insertcolumnleft',
      title: text('objectBarInsertColumnLeft'),
      image: InsertLeftIcon,
      // The flag picks the side: true inserts to the left and false to the right, and for rows
      // true is above and false below.
      onDismissAfterPress: () => change('insertTableColumn', true, objectBar),
    },
    {
      key: 'insertcolumnright',
      title: text('objectBarInsertColumnRight'),
      image: InsertRightIcon,
      onDismissAfterPress: () => change('insertTableColumn', false, objectBar),
    },
    {
      key: 'insertrowtop',
      title: text('objectBarInsertRowTop'),
      image: InsertTopIcon,
      onDismissAfterPress: () => change('insertTableRow', true, objectBar),
    },
    {
      key: 'insertrowbottom',
      title: text('objectBarInsertRowBottom'),
      image: InsertBottomIcon,
      isDivider: true,
      onDismissAfterPress: () => change('insertTableRow', false, objectBar),
    },
    {
      key: 'align',
      title: text('objectBarAlign'),
      image: CellAlignmentTopIcon,
      isDivider: true,
      // Reads alignment at each call, so the title can follow a choice made in the expanded area.
      selectedOption: () => text(alignmentTitles[alignment]),
      renderExpandedArea: () => (
        <TableAlignmentPicker
          currentAlignment={alignment}
          setVerticalAlignment={(chosen) => {
            // Set before the command is sent, without waiting for an answer from the page.
            alignment = chosen;
            // Also if it is marked: other selected cells may stand elsewhere.
            change('setTableVerticalAlignment', chosen, objectBar);
          }}
        />
      ),
      expandedAreaHeight: () => 150,
    },
    {
      key: 'mergecells',
      title: text('objectBarMergeCells'),
      image: MergeCellsIcon,
      isDisabled: !enabled?.mergecells,
      onDismissAfterPress: () => change('mergeCells', objectBar),
    },
    {
      key: 'unmergecells',
      title: text('objectBarUnmergeCells'),
      image: UnmergeCells,
      isDisabled: !enabled?.splitcells,
      isDivider: true,
      onDismissAfterPress: () => change('splitCells', objectBar),
    },
    {
      key: 'setwidth',
      title: text('objectBarSetToNoteWidth'),
      image: FitWidthIcon,
      isDivider: true,
      onDismissAfterPress: () => change('setTableFitNoteColumnWidth', objectBar),
    },
    {
      key: 'deletecolumns',
      title: text('objectBarDeleteColumns'),
      image: DeleteColumnIcon,
      isDestructive: true,
      // Unlike the file menus, this one sets no bookmark, and the command doesn't name the
      // columns: which ones are meant is up to the page.
      onDismissAfterPress: () => change('deleteTableColumns', objectBar),
    },
    {
      key: 'deleterows',
      title: text('objectBarDeleteRows'),
      image: DeleteRow,
      isDestructive: true,
      isDivider: true,
      onDismissAfterPress: () => change('deleteTableRows', objectBar),
    },
    {
      key: 'deletetable',
      title: text('objectBarDeleteTable'),
      image: TrashIcon,
      isDestructive: true,
      onDismissAfterPress: () => change('deleteTable', objectBar),
    },
  ];
}
