/*
 * Holds one table of the formats that need no value, each with its icon, its label and the page
 * function it calls. Buttons are drawn from an entry, and the event handlers use the same entry to
 * send the call, so a new format of this sort needs just one more line. The keys double as event
 * kinds, which is why the type guard below can sort events into plain formats and others.
 */
import type { PageFunctionName } from '../../../pages/editor/protocol';
import type { TextKey } from '../../i18n';
import {
  BoldIcon,
  ChecklistIcon,
  type IconComponent,
  ItalicIcon,
  ListIcon,
  MinusIcon,
  NumberedListIcon,
  PlusIcon,
  UnderlineIcon,
} from '../../kit';
import {
  AlignCenterIcon,
  AlignLeftIcon,
  AlignRightIcon,
  CodeBlockIcon,
  IndentIcon,
  OutdentIcon,
  RemoveFormatIcon,
  SimplifyIcon,
  StrikethroughIcon,
  SubscriptIcon,
  SuperscriptIcon,
} from './icons';

interface FormatButton {
  icon: IconComponent;
  /**
   * A key of the NoteEditor texts, not the text itself. The type rejects a key that doesn't exist.
   */
  label: TextKey<'NoteEditor'>;
  /** Its only argument is the place of the tap. */
  call: PageFunctionName;
}

/** The buttons that format the selected text by one call. The bar and the panel with all formats show some each. */
export const formats = {
  bold: { icon: BoldIcon, label: 'formatBarBold', call: 'toggleBoldface' },
  italic: { icon: ItalicIcon, label: 'formatBarItalic', call: 'toggleItalics' },
  underline: { icon: UnderlineIcon, label: 'formatBarUnderline', call: 'toggleUnderline' },
  strikethrough: { icon: StrikethroughIcon, label: 'formatBarStrikethrough', call: 'toggleStrikethrough' },
  superscript: { icon: SuperscriptIcon, label: 'formatBarSuperscript', call: 'toggleSuperscript' },
  subscript: { icon: SubscriptIcon, label: 'formatBarSubscript', call: 'toggleSubscript' },
  decreasefontsize: { icon: MinusIcon, label: 'formatBarSmallerText', call: 'decreaseFontSize' },
  increasefontsize: { icon: PlusIcon, label: 'formatBarLargerText', call: 'increaseFontSize' },
  alignleft: { icon: AlignLeftIcon, label: 'formatBarAlignLeft', call: 'justifyLeft' },
  aligncenter: { icon: AlignCenterIcon, label: 'formatBarAlignCenter', call: 'justifyCenter' },
  alignright: { icon: AlignRightIcon, label: 'formatBarAlignRight', call: 'justifyRight' },
  simplifyformat: { icon: SimplifyIcon, label: 'objectBarSimplifyContent', call: 'simplifyFormat' },
  removeformat: { icon: RemoveFormatIcon, label: 'formatBarRemoveFormat', call: 'removeFormat' },
  checklist: { icon: ChecklistIcon, label: 'listPanelChecklist', call: 'insertTodoList' },
  unorderedlist: { icon: ListIcon, label: 'listPanelBulletList', call: 'insertUnorderedList' },
  orderedlist: { icon: NumberedListIcon, label: 'listPanelNumberList', call: 'insertOrderedList' },
  outdent: { icon: OutdentIcon, label: 'formatBarOutdent', call: 'outdent' },
  indent: { icon: IndentIcon, label: 'formatBarIndent', call: 'indent' },
  codeblock: { icon: CodeBlockIcon, label: 'insertPanelCodeBlock', call: 'toggleCodeBlock' },
} satisfies Record<string, FormatButton>;
/**
 * The union of the literal keys. It stays exact because the table is checked with satisfies; an
 * annotation as Record<string, FormatButton> would widen it to string.
 */
export type Format = keyof typeof formats;

/**
 * Looks at own keys only, so an inherited name such as 'toString' is refused, which the in
 * operator would accept. 'checklist' gives true and 'insertpanel' gives false.
 */
export const isFormat = (name: string): name is Format => Object.hasOwn(formats, name);
