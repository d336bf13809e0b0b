import type { FieldRule } from '../contracts/graph';

// A character is one code point. An unpaired surrogate counts as one, too.
const CONTROL = '\\u0000-\\u001F\\u007F-\\u009F';
const BREAK = '\\u2028\\u2029';
const SPACE = ' \\u00A0\\u1680\\u2000-\\u200A\\u202F\\u205F\\u3000';

/** 1 to 100 characters, no control character or line separator, no space at either end, none of `refused`. */
const labelRule = (refused: string, debugName: string): FieldRule => ({
  regex: new RegExp(
    `^[^${CONTROL}${BREAK}${SPACE}${refused}](?:[^${CONTROL}${BREAK}${refused}]{0,98}[^${CONTROL}${BREAK}${SPACE}${refused}])?$`,
    'u',
  ),
  min: 1,
  max: 100,
  debugName,
});

export const notebookLabelRule = labelRule('', 'notebook label');
export const stackLabelRule = labelRule('', 'stack label');
export const tagLabelRule = labelRule(',', 'tag label');
