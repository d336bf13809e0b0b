// The texts that events about notes carry.

export const HelpEventNoteInterstitialTypes = {
  Handwriting: 'note-type-interstitial-handwriting',
  Audio: 'note-type-interstitial-audio',
  Attachment: 'note-type-interstitial-attachment',
  Camera: 'note-type-interstitial-camera',
  Reminder: 'note-type-interstitial-reminder',
} as const;
/**
 * Type and object share one name, so a single import brings both.
 */
export type HelpEventNoteInterstitialTypes =
  (typeof HelpEventNoteInterstitialTypes)[keyof typeof HelpEventNoteInterstitialTypes];

/**
 * `recordLimitErrorEvents` builds its texts from these values: `noteSize` gives the action
 * 'note-size-reached', and the label begins with 'note-size' too. Changing a value therefore
 * changes both.
 */
export const LimitErrorTypes = {
  quota: 'quota',
  noteSize: 'note-size',
} as const;
export type LimitErrorTypes = (typeof LimitErrorTypes)[keyof typeof LimitErrorTypes];

/**
 * Both texts also occur in `NoteEventSplitNoteAction`, under `PressBlankNote` and
 * `PressTakePhoto`. Nothing ties them together, so a change to one has to be made in the other if
 * they are to stay equal.
 */
export const NoteCreateType = {
  CreateText: 'create-text',
  CreateCamera: 'create-camera',
} as const;
export type NoteCreateType = (typeof NoteCreateType)[keyof typeof NoteCreateType];

/**
 * The first two actions concern the menu itself, the others what is chosen in it.
 * `PressTaskLegacy` is the one choice whose text doesn't begin with 'create-', so a search by that
 * prefix misses it.
 */
export const NoteEventSplitNoteAction = {
  ExpandMenu: 'expand',
  DismissMenu: 'dismiss',
  PressBlankNote: 'create-text',
  PressRecordAudio: 'create-audio',
  PressAddAttachment: 'create-attachment',
  PressAddReminder: 'create-reminder',
  PressTakePhoto: 'create-camera',
  PressScan: 'create-scan',
  PressTaskLegacy: 'add-task-click',
  PressTask: 'create-task',
  PressTaskNote: 'create-task-note',
  PressTemplate: 'create-template',
  PressSketch: 'create-sketch',
  PressCalendar: 'create-calendar',
} as const;
export type NoteEventSplitNoteAction =
  (typeof NoteEventSplitNoteAction)[keyof typeof NoteEventSplitNoteAction];

/**
 * The ending '>quick-access' sets three labels apart from the plain button of the same kind; an
 * exact match on 'create-button-split' leaves out 'create-button-split>quick-access'.
 */
export const NoteEventCreationButtonLabels = {
  Crescrent: 'create-button-crescent',
  Default: 'create-button-default',
  DefaultQuickAccess: 'create-button-default>quick-access',
  Split: 'create-button-split',
  SplitQuickAccess: 'create-button-split>quick-access',
  Floating: 'create-button-floating',
  Pancake: 'create-button-pancake',
  PancakeQuickAccess: 'create-button-pancake>quick-access',
  BottomsUp: 'create-button-bottoms-up',
  Orbs: 'create-button-orbs',
} as const;
export type NoteEventCreationButtonLabels =
  (typeof NoteEventCreationButtonLabels)[keyof typeof NoteEventCreationButtonLabels];

export const NoteEventFirstNoteCreationModalTypes = {
  Todo: 'first-note-microtemplate-todo',
  Idea: 'first-note-microtemplate-idea',
  Meeting: 'first-note-microtemplate-meeting',
  Blank: 'first-note-microtemplate-blank',
} as const;
export type NoteEventFirstNoteCreationModalTypes =
  (typeof NoteEventFirstNoteCreationModalTypes)[keyof typeof NoteEventFirstNoteCreationModalTypes];

/**
 * The '>' leads from the outer place to the inner one, as in the entry points for notebooks.
 */
export const NoteEventEntryPoint = {
  ToolBar: 'note>toolbar',
  ObjectBar: 'note>object-bar',
} as const;
export type NoteEventEntryPoint = (typeof NoteEventEntryPoint)[keyof typeof NoteEventEntryPoint];
