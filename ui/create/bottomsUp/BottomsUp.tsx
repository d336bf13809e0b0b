/*
 * Pairs the sheet with its button; one menu flag shows either.
 */
import { BottomsUpButton } from './BottomsUpButton';
import { BottomUpEntry } from './BottomUpEntry';

export const BottomsUp = () => (
  <>
    <BottomsUpButton />
    <BottomUpEntry />
  </>
);
