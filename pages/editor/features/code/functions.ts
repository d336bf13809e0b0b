/*
 * Offers `toggleCode` to the app by way of `editor.run`, passing `from` on unchanged.
 */
import type { Editor } from '../../editor';
import type { PageFunctions } from '../../protocol';
import { toggleCode } from './commands';

export const codeFunctions = (editor: Editor) =>
  ({
    toggleCodeBlock: (from) => void editor.run(toggleCode, 'codeblock', from),
  }) satisfies Partial<PageFunctions>;
