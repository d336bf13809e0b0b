/*
 * Lets the page ask for and change the data of a contact card by question and answer. The question
 * goes out as a notification with a new id, which is bookmarked at the selected card if there is
 * one. The answer comes back with that id, finds the card through the bookmark and replaces it, or
 * inserts a new card if none is found. The id is then set at the resulting card, so another answer
 * with the same id changes that card.
 */
import { NodeSelection, type Selection } from 'prosemirror-state';
import { emptyCard, photoIn, readContact, writeContact } from '../../../../qdml';
import { insertBlocks } from '../../core/blocks';
import type { Editor } from '../../editor';
import type { PageFunctions } from '../../protocol';
import { N } from '../../schema';

const cardIn = (selection: Selection | undefined) =>
  selection instanceof NodeSelection && selection.node.attrs.kind === 'contact' ? selection : undefined;

let asked = 0;

/** The id of each question is also a bookmark at the card that it is about. */
export const contactsFunctions = (editor: Editor) =>
  ({
    showContactDialog(isNew = false) {
      if (!editor.canEdit) return;
      const { selection } = editor.view.state;
      const correlationId = `contact-${++asked}`;
      // With `isNew` no bookmark is set even if a card is selected, so the answer can't replace
      // that card.
      const card = isNew ? undefined : cardIn(selection)?.node.attrs.source;
      if (card) editor.bookmarks.set(correlationId, selection);
      const hash = card && photoIn(card);
      const photo = hash && editor.resources.find({ hash, type: '', style: '', rest: '' }).url;
      editor.notify('showContactDialog', {
        correlationId,
        ...(card && { contact: readContact(card) }),
        ...(photo && { photo }),
      });
    },
    resolveContactDialog(correlationId, contact, photo) {
      if (!editor.isEditable) return;
      const { state, dispatch } = editor.view;
      const old = cardIn(editor.bookmarks.find(correlationId, state));
      const before = old?.node.attrs.source;
      // A photo may come without a contact. Then the data that the card already has is kept, and
      // without a card there is nothing to write.
      const said = contact ?? (photo && before && readContact(before));
      if (!said) return;
      if (photo) editor.resources.update([photo]);
      const source = writeContact(before ?? emptyCard, said, photo);
      if (source === before) return;
      const card = N.locked.create({ source, kind: 'contact' });
      if (old) {
        // Replacing a node drops its selection, so this has to be known before the step.
        const isSelected = state.selection.eq(old);
        const tr = state.tr.replaceWith(old.from, old.to, card);
        dispatch(isSelected ? tr.setSelection(NodeSelection.create(tr.doc, old.from)) : tr);
      } else insertBlocks([card])(state, dispatch);
      // The caret is behind a new card.
      const { doc, selection } = editor.view.state;
      // The caret's block begins where the new card ends, so going back by the card's size gives
      // its start.
      const at = old?.from ?? selection.$from.before() - card.nodeSize;
      editor.bookmarks.set(correlationId, NodeSelection.create(doc, at));
    },
  }) satisfies Partial<PageFunctions>;
