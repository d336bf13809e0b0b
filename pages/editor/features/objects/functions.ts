/*
 * Offers the unwrapping of clips as a page function that goes through `editor.run`.
 */
import type { Editor } from '../../editor';
import type { PageFunctions } from '../../protocol';
import { simplifyClip } from './clips';

export const objectsFunctions = (editor: Editor) =>
  ({
    simplifyForeignContent: (from) => void editor.run(simplifyClip, 'simplifyforeigncontent', from),
  }) satisfies Partial<PageFunctions>;
