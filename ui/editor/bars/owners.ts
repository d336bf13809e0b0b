/** The roles of an editor's bars and panels. */
const roles = [
  'formattingBar',
  'formattingPanel',
  'highlightPanel',
  'colorPanel',
  'fontFamilyPanel',
  'insertPanel',
  'listPanel',
  'semanticStylePanel',
  'semanticStylePanelOptions',
  'tableInsertPanel',
  'tableDeletePanel',
  'tableCellColorPanel',
  'tableAlignmentPanel',
  'foreignContentObjectBar',
  'genericAttachmentObjectBar',
  'imageObjectBar',
  'linkObjectBar',
  'pdfObjectBar',
  'contactObjectBar',
  'tableObjectBar',
  'taskObjectBar',
  'richlinkObjectBar',
  'microtemplatePanel',
] as const;
export type OwnerRole = (typeof roles)[number];
export type Owners = Readonly<Record<OwnerRole, string>>;

let editors = 0;

/** Creates ids for an editor, which distinguish its bars and panels from those of all others. */
export function newOwners(formattingBarOwner?: string): Owners {
  const editor = ++editors;
  const owners = Object.fromEntries(roles.map((role) => [role, `editor-${editor}:${role}`])) as Owners;
  return formattingBarOwner ? { ...owners, formattingBar: formattingBarOwner } : owners;
}
