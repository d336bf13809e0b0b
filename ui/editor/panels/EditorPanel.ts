/*
 * Names the panels and gives their natural heights and the tooltips that some of them carry. The
 * type is derived from the names, and both tables are keyed by it: a new name without a height
 * doesn't compile, while a missing tooltip is allowed.
 */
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
export const InsertPanelHeight = 360;
/**
 * The popover uses this height when there is room for it. On a wide tablet, a room below 324 but
 * above 250 gives the compact height instead.
 */
export const MicrotemplatePanelHeight = 324;
export const MicrotemplatePanelHeightCompact = 250;

/**
 * Upper limits for the popover, which shrinks to the room it has.
 */
export const panelHeights: Record<EditorPanel, number> = {
  Color: 230,
  FontFamily: 290,
  Formatting: 400,
  Highlight: 190,
  Insert: InsertPanelHeight,
  List: 240,
  Microtemplate: MicrotemplatePanelHeight,
  SemanticStyle: 266,
  SemanticStyleOptions: 214,
  TableAlignment: 240,
  TableCellColor: 330,
  TableDelete: 240,
  TableInsert: 266,
};

/** Panels that a tour points at. */
export const panelTooltips: Partial<Record<EditorPanel, TooltipLocation>> = {
  Formatting: TooltipLocation.FormattingPanel,
  Insert: TooltipLocation.InsertPanel,
  List: TooltipLocation.ListPanel,
  Microtemplate: TooltipLocation.MicrotemplatePanel,
};
