export { getAttribute, parseAttributes, parseStyle, writeStyle } from './attributes';
export {
  applyBlockChanges,
  type BlockChanges,
  type ChangedBlock,
  changedText,
  mergeBlockChanges,
} from './blockChanges';
export {
  type Contact,
  type ContactEntry,
  type ContactGroupName,
  socialNetworks,
} from './contact';
export { changeContact, emptyCard, photoIn, readContact, writeContact } from './contactCard';
export { decodeEntities, escapeAttribute, escapeText, withoutForbidden } from './entities';
export { joinTexts } from './joining';
export {
  addAtEnd,
  addAtStart,
  extractResourceHashDiff,
  extractResourceHashes,
  isImage,
  mediaElement,
  mimeClassification,
  ResourceClassification,
  showAllMedia,
} from './media';
export { type NamedNote, nameAbovePreview, nameByText, nameOf } from './noteName';
export {
  countText,
  linesOf,
  qdmlToOutline,
  qdmlToPlainText,
  qdmlToSnippet,
  SNIPPET_LENGTH,
  visibleSpaces,
  withDotsAtLineEnds,
} from './plainText';
export {
  DEFAULT_NOTE_CONTENT,
  QDML_DOCTYPE,
  QDMLUtil,
  SNARFER_NOTE_HEAD,
  SNARFER_NOTE_TAIL,
} from './QDMLUtil';
export { Scanner } from './scanner';
export { pairsBetween } from './sequences';
export { columnPairs, rowPairs } from './tableChanges';
export { renameTaskGroups, replaceTaskGroups, taskGroupBlock, taskGroupsIn } from './taskGroup';
export { marksOf, marksOfBoth } from './textLines';
export { type Ticks, tickAgain, ticksSince } from './ticks';
export {
  emptyElements,
  isBlockName,
  parseQdml,
  type QdmlDocument,
  type QdmlElement,
  type QdmlLeaf,
  type QdmlNode,
  serializeQdml,
  sourceOf,
} from './tree';
export { wordCuts } from './words';
