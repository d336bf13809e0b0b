import type { Editor } from '../../core/editor';
import type { PageFunctions } from '../../protocol';
import { toggleCode } from './commands';

export const codeFunctions = (editor: Editor) =>
  ({
    toggleCodeBlock: (from) => void editor.run(toggleCode, 'codeblock', from),
  }) satisfies Partial<PageFunctions>;
