/** The parts that an editor's bars and panels play. */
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

/** Ids of one editor, by which its bars and panels are told from those of any other. */
export function newOwners(formattingBarOwner?: string): Owners {
  const editor = ++editors;
  const owners = Object.fromEntries(roles.map((role) => [role, `editor-${editor}:${role}`])) as Owners;
  return formattingBarOwner ? { ...owners, formattingBar: formattingBarOwner } : owners;
}
