/**
 * Names the kinds of taps that the format bar and the bars for single objects can send. Each set
 * is a constant object plus a type of the same name, so one import serves both for values and for
 * types. The strings travel as the kind in an event's payload, and they are unique only within
 * their set: 'trash' and 'overflow' occur in several, so a kind has to be read together with its
 * owner.
 */
type Values<T> = T[keyof T];

export const FormattingBarItemKind = {
  ClosePanel: 'closepanel',
  InsertPanel: 'insertpanel',
  MicrotemplatePanel: 'microtemplatepanel',
  FormattingPanel: 'formattingpanel',
  HighlightPanel: 'highlightpanel',
  ListPanel: 'listpanel',
  ColorPanel: 'colorpanel',
  Bold: 'bold',
  Italic: 'italic',
  Underline: 'underline',
  Indent: 'indent',
  Outdent: 'outdent',
  UnorderedList: 'unorderedlist',
  OrderedList: 'orderedlist',
  TodoList: 'checklist',
  CodeBlock: 'codeblock',
  Link: 'link',
  Divider: 'divider',
  SelectFormatTab: 'selectformattab',
  RefreshContext: 'refreshcontext',
} as const;
/**
 * Thanks to as const this is a union of the literal strings; without it, it would be just string.
 */
export type FormattingBarItemKind = Values<typeof FormattingBarItemKind>;

export const ContactObjectBarItemKind = { Edit: 'edit', Trash: 'trash' } as const;
export type ContactObjectBarItemKind = Values<typeof ContactObjectBarItemKind>;

export const ForeignContentObjectBarItemKind = {
  Simplify: 'simplify',
  VisitSource: 'visitsource',
  Overflow: 'overflow',
} as const;
export type ForeignContentObjectBarItemKind = Values<typeof ForeignContentObjectBarItemKind>;

export const GenericAttachmentObjectBarItemKind = {
  Download: 'download',
  Trash: 'trash',
  Overflow: 'overflow',
} as const;
export type GenericAttachmentObjectBarItemKind = Values<typeof GenericAttachmentObjectBarItemKind>;

export const ImageObjectBarItemKind = {
  Annotate: 'annotate',
  Ink: 'ink',
  Gallery: 'gallery',
  Download: 'download',
  Overflow: 'overflow',
} as const;
export type ImageObjectBarItemKind = Values<typeof ImageObjectBarItemKind>;

export const LinkObjectBarItemKind = {
  ConvertToPreview: 'converttopreview',
  Edit: 'edit',
  Open: 'open',
  Overflow: 'overflow',
  Trash: 'trash',
} as const;
export type LinkObjectBarItemKind = Values<typeof LinkObjectBarItemKind>;

export const PDFObjectBarItemKind = {
  Annotate: 'annotate',
  Download: 'download',
  Overflow: 'overflow',
} as const;
export type PDFObjectBarItemKind = Values<typeof PDFObjectBarItemKind>;

export const RichlinkObjectBarItemKind = { Convert: 'convert', Delete: 'delete', Open: 'open' } as const;
export type RichlinkObjectBarItemKind = Values<typeof RichlinkObjectBarItemKind>;

/**
 * RefreshContext has the same value here as in the format bar, because useRefreshedContext sends
 * that one string to whichever owner it is given.
 */
export const TableObjectBarItemKind = {
  InsertCells: 'insertcells',
  Delete: 'delete',
  CellBackground: 'cellbackground',
  Alignment: 'alignment',
  Overflow: 'overflow',
  RefreshContext: 'refreshcontext',
} as const;
export type TableObjectBarItemKind = Values<typeof TableObjectBarItemKind>;

/**
 * The value of DueDate has a capital letter inside, unlike the other kinds, and comparisons are
 * exact.
 */
export const TaskObjectBarItemKind = {
  DueDate: 'dueDate',
  Reminder: 'reminder',
  Flag: 'flag',
  Trash: 'trash',
  Overflow: 'overflow',
} as const;
export type TaskObjectBarItemKind = Values<typeof TaskObjectBarItemKind>;
