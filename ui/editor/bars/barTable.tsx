/*
 * Maps the name of a bar to the component that draws it and to the properties it may receive. A
 * description in plain data is looked up here at drawing time, and properties that the table
 * doesn't list for that bar are held back.
 */
import type { ComponentType } from 'react';
import { pick } from '../../../core/immutable';
import { FormattingBarContainer } from './FormattingBarContainer';
import { ContactObjectBar } from './objects/ContactObjectBar';
import { ForeignContentObjectBar } from './objects/ForeignContentObjectBar';
import { GenericAttachmentObjectBar } from './objects/GenericAttachmentObjectBar';
import { ImageObjectBar } from './objects/ImageObjectBar';
import { LinkObjectBar } from './objects/LinkObjectBar';
import { PDFObjectBar } from './objects/PDFObjectBar';
import { RichlinkObjectBar } from './objects/RichlinkObjectBar';
import { TableObjectBar } from './objects/TableObjectBar';
import { TaskObjectBar } from './objects/TaskObjectBar';

export interface BarInfo {
  /**
   * Any string, not just a known name, so a description can name a bar which the table lacks.
   */
  barName: string;
  initialProps: Readonly<Record<string, unknown>>;
}

/** Each bar with the properties that it is given. */
const bars = {
  FormattingBar: [
    FormattingBarContainer,
    'owner',
    'enabled',
    'paragraphState',
    'highlight',
    'fontColor',
    'isEmptyNote',
    'isMicrotemplateToolbarEnabled',
  ],
  TableObjectBar: [TableObjectBar, 'owner', 'currentCellColor'],
  ImageObjectBar: [
    ImageObjectBar,
    'owner',
    'isInk',
    'canSketch',
    'canAnnotate',
    'disabled',
    'currentItemIndex',
    'canOpenImageInGallery',
  ],
  PDFObjectBar: [PDFObjectBar, 'owner'],
  GenericAttachmentObjectBar: [GenericAttachmentObjectBar, 'owner', 'resourceState'],
  LinkObjectBar: [LinkObjectBar, 'owner', 'link'],
  RichlinkObjectBar: [RichlinkObjectBar, 'owner'],
  ForeignContentObjectBar: [ForeignContentObjectBar, 'owner', 'hasSource'],
  ContactObjectBar: [ContactObjectBar, 'owner'],
  TaskObjectBar: [TaskObjectBar, 'owner', 'task'],
} as const;
export type BarName = keyof typeof bars;

/**
 * Looks at own keys only: with `in`, an inherited name such as 'toString' would pass as a bar.
 */
const isBarName = (name: string): name is BarName => Object.hasOwn(bars, name);

/** The bar of this name; nothing for one that isn't known. */
export function Bar({ name, props }: { name: string; props: BarInfo['initialProps'] }) {
  if (!isBarName(name)) return null;
  // The first entry is the component and the rest are names: for 'LinkObjectBar' `names` is
  // ['owner', 'link'], so other properties don't reach it.
  const [component, ...names] = bars[name];
  // The components take different properties, so the compiler can't match one set to their union;
  // the cast gives up that check.
  const Component = component as ComponentType<Record<string, unknown>>;
  return <Component {...pick(props, ...names)} />;
}
