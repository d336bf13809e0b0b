/*
 * Builds the rules for the names of notebooks, stacks and tags from the service's own patterns and
 * length limits. They all go through `labelRule`, which refuses empty names and sets the `u` flag,
 * so patterns match whole code points.
 */
import {
  QDRS_NOTEBOOK_NAME_LEN_MAX,
  QDRS_NOTEBOOK_NAME_REGEX,
  QDRS_NOTEBOOK_STACK_LEN_MAX,
  QDRS_NOTEBOOK_STACK_REGEX,
  QDRS_TAG_NAME_LEN_MAX,
  QDRS_TAG_NAME_REGEX,
} from '../../protocol/service/limits';
import type { FieldRule } from '../contracts/graph';

/** A character is one code point. An unpaired surrogate counts as one, too. */
const labelRule = (regex: string, max: number, debugName: string): FieldRule => ({
  regex: new RegExp(regex, 'u'),
  min: 1,
  max,
  debugName,
});

export const notebookLabelRule = labelRule(
  QDRS_NOTEBOOK_NAME_REGEX,
  QDRS_NOTEBOOK_NAME_LEN_MAX,
  'notebook label',
);
export const stackLabelRule = labelRule(
  QDRS_NOTEBOOK_STACK_REGEX,
  QDRS_NOTEBOOK_STACK_LEN_MAX,
  'stack label',
);
export const tagLabelRule = labelRule(QDRS_TAG_NAME_REGEX, QDRS_TAG_NAME_LEN_MAX, 'tag label');
