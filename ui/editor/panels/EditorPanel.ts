import { TooltipLocation } from '../../kit';

/** The panels that take the keyboard's place. */
export const EditorPanel = {
  Color: 'Color',
  FontFamily: 'FontFamily',
  Formatting: 'Formatting',
  Highlight: 'Highlight',
  Insert: 'Insert',
  List: 'List',
  Microtemplate: 'Microtemplate',
  SemanticStyle: 'SemanticStyle',
  SemanticStyleOptions: 'SemanticStyleOptions',
  TableAlignment: 'TableAlignment',
  TableCellColor: 'TableCellColor',
  TableDelete: 'TableDelete',
  TableInsert: 'TableInsert',
} as const;
export type EditorPanel = (typeof EditorPanel)[keyof typeof EditorPanel];

// Natural heights with the row of the title, in points.
const FormattingPanelHeight = 400;
const SemanticStylePanelHeight = 266;
const SemanticStyleOptionsPanelHeight = 214;
const FontFamilyPanelHeight = 290;
const HighlightPanelHeight = 190;
const ColorPanelHeight = 230;
export const InsertPanelHeight = 360;
const ListPanelHeight = 240;
export const MicrotemplatePanelHeight = 324;
export const MicrotemplatePanelHeightCompact = 250;
const TableInsertPanelHeight = 266;
const TableDeletePanelHeight = 240;
const TableCellColorPanelHeight = 330;
const TableAlignmentPanelHeight = 240;

export const panelHeights: Record<EditorPanel, number> = {
  Color: ColorPanelHeight,
  FontFamily: FontFamilyPanelHeight,
  Formatting: FormattingPanelHeight,
  Highlight: HighlightPanelHeight,
  Insert: InsertPanelHeight,
  List: ListPanelHeight,
  Microtemplate: MicrotemplatePanelHeight,
  SemanticStyle: SemanticStylePanelHeight,
  SemanticStyleOptions: SemanticStyleOptionsPanelHeight,
  TableAlignment: TableAlignmentPanelHeight,
  TableCellColor: TableCellColorPanelHeight,
  TableDelete: TableDeletePanelHeight,
  TableInsert: TableInsertPanelHeight,
};

/** Panels that a tour points at. */
export const panelTooltips: Partial<Record<EditorPanel, TooltipLocation>> = {
  Formatting: TooltipLocation.FormattingPanel,
  Insert: TooltipLocation.InsertPanel,
  List: TooltipLocation.ListPanel,
  Microtemplate: TooltipLocation.MicrotemplatePanel,
};
