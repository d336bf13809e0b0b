import type { ComponentType } from 'react';

/** The places that a tooltip can point at. The numbers are only identities. */
export const TooltipLocation = {
  NewNoteButton: 0,
  EditButton: 1,
  ProfileBanner: 2,
  SettingsIcon: 3,
  SearchSuggestions: 4,
  TagRow: 5,
  EditorCheck: 6,
  FormattingPanel: 7,
  ListPanel: 8,
  InsertButton: 9,
  InsertPanel: 10,
  InsertPanelTable: 11,
  InsertPanelCamera: 12,
  InsertPanelAudio: 13,
  InsertPanelAttachment: 14,
  TableInsertPanel: 15,
  TableDeletePanel: 16,
  TableCellColorPanel: 17,
  TableAlignmentPanel: 18,
  InsertPanelTask: 19,
  NavAllNotes: 20,
  NavShortcuts: 21,
  NavNotebooks: 22,
  NavShared: 23,
  NavSpaces: 24,
  NavTags: 25,
  NavTasks: 26,
  NavReminders: 27,
  NavWorkChat: 28,
  NavTrash: 29,
  NavFeedback: 30,
  ReminderNewNoteRow: 31,
  NoteCreateTag: 32,
  NoteEditorEmailACopy: 33,
  HomeScratchPad: 34,
  HomeNotesWidget: 35,
  HomeCustomizeIcon: 36,
  NavEntry: 37,
  MicrotemplateToolbar: 38,
  MicrotemplatePanel: 39,
  EditorActionSheetReminder: 50,
  TasksTabs: 51,
  TasksEditorDefaultTaskNote: 52,
  TasksEditorMetadata: 53,
  TasksNewNoteButton: 54,
  MainToolbarItemLeft: 59,
} as const;
export type TooltipLocation = (typeof TooltipLocation)[keyof typeof TooltipLocation];

/** Below or above the anchor; with their left or right edges in line, or centred on it. */
export const TooltipPosition = {
  BottomLeft: 0,
  BottomRight: 1,
  TopLeft: 2,
  TopRight: 3,
  TopCenter: 4,
  BottomCenter: 5,
} as const;
export type TooltipPosition = (typeof TooltipPosition)[keyof typeof TooltipPosition];

export const TOOLTIP_TRIANGLE_WIDTH = 12;
export const TOOLTIP_TRIANGLE_HEIGHT = 9;
export const TOOLTIP_TRIANGLE_MARGIN = 3;

export interface TooltipOptions {
  delay?: number;
  onPressOutside?: () => void;
  /** Covers the screen under the tooltips and takes its touches; "transparent" only blocks. */
  blockingOverlayColor?: string;
  backgroundColor?: string;
  borderRadius?: number;
  componentProps?: Record<string, unknown>;
}
export interface Offsets {
  horizontal: number;
  vertical: number;
  triangleOffsets?: { horizontal: number; vertical: number };
}
/**
 * For buttons in a screen's bar: the hint may begin in the free room below the icon, so that it covers less of the title
 * below the bar.
 */
export const closeToBar: Offsets = { horizontal: 0, vertical: -8 };
/** Where an anchor lies in the window. */
export interface AnchorFrame {
  anchorPosition: { x: number; y: number; width: number; height: number };
  position: TooltipPosition;
  offsets: Offsets;
}
export interface ActiveTooltip {
  // biome-ignore lint/suspicious/noExplicitAny: a body takes the properties that its options carry
  component: ComponentType<any>;
  options: TooltipOptions;
  /** Absent until an anchor has told it; the tooltip isn't drawn before. */
  anchorProps?: AnchorFrame;
}
/** In the order in which the locations came in. A change makes a new table. */
export type ActiveTooltips = ReadonlyMap<TooltipLocation, ActiveTooltip>;

/** The app-wide events by which UI trees that don't reach the context take part. */
export const TooltipEventKey = 'TooltipEvent';
export const TooltipEventTypes = {
  ACTIVE_TOOLTIPS: 'activeTooltips',
  REQUEST_ACTIVE_TOOLTIPS: 'requestActiveTooltips',
  SET_POSITION_STYLES: 'setPositionStyles',
  SHOW_TOOLTIP: 'showTooltip',
  HIDE_TOOLTIP: 'hideTooltip',
  DISABLE_KEYBOARD_BAR_INTERACTIONS: 'disableKeyboardBarInteractions',
  ENABLE_KEYBOARD_BAR_INTERACTIONS: 'enableKeyboardBarInteractions',
} as const;
export interface TooltipEvent {
  type: (typeof TooltipEventTypes)[keyof typeof TooltipEventTypes];
  data?: { activeTooltips?: ActiveTooltips; tooltipLocation?: TooltipLocation; anchorProps?: AnchorFrame };
}
