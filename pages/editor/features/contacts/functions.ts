import { NodeSelection, type Selection } from 'prosemirror-state';
import { insertBlocks } from '../../core/blocks';
import type { Editor } from '../../core/editor';
import { N } from '../../core/schema';
import type { CommonEditorResource, Contact, PageFunctions } from '../../protocol';
import { emptyCard, photoIn, readContact, writeContact } from './card';

const cardIn = (selection: Selection | undefined) =>
  selection instanceof NodeSelection && selection.node.attrs.kind === 'contact' ? selection : undefined;

export const contactsFunctions = (editor: Editor) =>
  ({
    /** Changes the card that is selected, or makes one. */
    showContactDialog() {
      if (!editor.canEdit) return;
      const { selection } = editor.view.state;
      const source = cardIn(selection)?.node.attrs.source;
      const answer = (contact?: Contact, photo?: CommonEditorResource) => {
        if (!contact || !editor.isEditable) return;
        if (photo) editor.resources.update([photo]);
        const changed = writeContact(source ?? emptyCard, contact, photo);
        if (changed === source) return;
        const { state, dispatch } = editor.view;
        const card = N.locked.create({ source: changed, kind: 'contact' });
        const { from, to } = (source && cardIn(editor.bookmarks.find(correlationId, state))) || {};
        if (from === undefined || to === undefined) return void insertBlocks([card])(state, dispatch);
        const tr = state.tr.replaceWith(from, to, card);
        dispatch(tr.setSelection(NodeSelection.create(tr.doc, from)));
      };
      const correlationId = editor.questions.ask('contact', answer as (...values: unknown[]) => void);
      editor.bookmarks.set(correlationId, selection);
      const hash = source && photoIn(source);
      const photo = hash && editor.resources.find({ hash, type: '', style: '', rest: '' }).url;
      editor.notify('showContactDialog', {
        correlationId,
        ...(source && { contact: readContact(source) }),
        ...(photo && { photo }),
      });
    },
  }) satisfies Partial<PageFunctions>;
