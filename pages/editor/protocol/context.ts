/*
 * Types what the host learns about the current selection through the "contextChanged"
 * notification. A `ContextRecord` pairs `context`, the objects and formats at the selection, with
 * `enabled`, one flag per command name. Within `EditorContext`, the presence of a part is itself
 * information, and `ParagraphContext` splits formats into on/off states and values.
 */
import type {
  CommonEditorFontFamily,
  CommonEditorHeading,
  CommonEditorHighlight,
  CommonEditorListStyle,
  CommonEditorStyleJustify,
  CommonEditorTableVerticalAlignment,
} from './enumerations';
import type { CommonEditorResource } from './resources';
import type { NoteTask } from './tasks';

/** Information for each bar. A missing part means that the selection isn't in such an object. */
export interface EditorContext {
  paragraph?: ParagraphContext;
  /**
   * Has no properties to read, so test it against undefined.
   */
  codeblock?: Record<string, never>;
  table?: { value: { tablecellcolor?: string; tableverticalalign?: CommonEditorTableVerticalAlignment } };
  resource?: CommonEditorResource & { type: 'image' | 'pdf' | 'attachment' };
  foreigncontent?: { url?: string; title?: string };
  link?: { text: string; href: string };
  richlink?: { href: string };
  contact?: Record<string, never>;
  task?: { value: { task: NoteTask } };
}

export interface ParagraphContext {
  state: {
    bold: boolean;
    italic: boolean;
    underline: boolean;
    strikethrough: boolean;
    superscript: boolean;
    subscript: boolean;
  };
  /** A value is absent when there is none, and "mixed" ("" for the heading) when the selection holds several. */
  value: {
    highlight?: CommonEditorHighlight;
    forecolor?: string;
    /**
     * Compare with undefined: a truthiness test would take the mixed value "" for an absent one.
     */
    heading?: CommonEditorHeading;
    fontfamily?: CommonEditorFontFamily;
    /** In px. */
    fontsize?: number;
    insertunorderedlist?: CommonEditorListStyle;
    justifycenter?: CommonEditorStyleJustify;
  };
}

type EnabledCommand =
  | 'bold'
  | 'italic'
  | 'underline'
  | 'strikethrough'
  | 'superscript'
  | 'subscript'
  | 'forecolor'
  | 'highlight'
  | 'createlink'
  | 'convertlink'
  | 'indent'
  | 'outdent'
  | 'insertorderedlist'
  | 'insertunorderedlist'
  | 'inserttodolist'
  | 'fontsizeincrease'
  | 'fontsizedecrease'
  | 'simplifyformat'
  | 'removeformat'
  | 'mergecells'
  | 'splitcells'
  | 'ink'
  | 'annotate';

export interface ContextRecord {
  context: EditorContext;
  /**
   * `Record` demands a flag for every name in `EnabledCommand`, so a name added there must be
   * filled in wherever a record is built.
   */
  enabled: Record<EnabledCommand, boolean>;
}
