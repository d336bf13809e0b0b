import { insertBlocks } from '../../core/blocks';
import type { Editor } from '../../core/editor';
import type { PageFunctions } from '../../protocol';
import { simplifyClip } from './clips';
import { contactCard } from './contact';

export const objectsFunctions = (editor: Editor) =>
  ({
    simplifyForeignContent: (from) => void editor.run(simplifyClip, 'simplifyforeigncontent', from),
    showContactDialog() {
      if (!editor.canEdit) return;
      const correlationId = editor.questions.ask('contact', (contact) => {
        const card = contactCard(contact);
        if (card) insertBlocks([card])(editor.view.state, editor.view.dispatch);
      });
      editor.notify('showContactDialog', { correlationId });
    },
  }) satisfies Partial<PageFunctions>;
