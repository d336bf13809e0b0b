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
export const FormattingPanelHeight = 400;
export const SemanticStylePanelHeight = 266;
export const SemanticStyleOptionsPanelHeight = 214;
export const FontFamilyPanelHeight = 290;
export const HighlightPanelHeight = 190;
export const ColorPanelHeight = 230;
export const InsertPanelHeight = 360;
export const ListPanelHeight = 240;
export const MicrotemplatePanelHeight = 324;
export const MicrotemplatePanelHeightCompact = 250;
export const TableInsertPanelHeight = 266;
export const TableDeletePanelHeight = 240;
export const TableCellColorPanelHeight = 330;
export const TableAlignmentPanelHeight = 240;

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
