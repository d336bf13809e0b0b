/*
 * Registers the bars and the keyboard area with React Native as separate roots, so that native
 * code can start each one by its string name. Nothing is registered on import; that happens when
 * the exported function is called.
 */
import type { ComponentType } from 'react';
import { AppRegistry } from 'react-native';
import { EmptyPanel } from './EmptyPanel';
import { FormattingBar } from './FormattingBar';
import { KeyboardAreaContainer } from './KeyboardAreaContainer';
import { ContactObjectBar } from './objects/ContactObjectBar';
import { ForeignContentObjectBar } from './objects/ForeignContentObjectBar';
import { GenericAttachmentObjectBar } from './objects/GenericAttachmentObjectBar';
import { ImageObjectBar } from './objects/ImageObjectBar';
import { LinkObjectBar } from './objects/LinkObjectBar';
import { PDFObjectBar } from './objects/PDFObjectBar';
import { RichlinkObjectBar } from './objects/RichlinkObjectBar';
import { TableObjectBar } from './objects/TableObjectBar';
import { TaskObjectBar } from './objects/TaskObjectBar';
import { TabsObjectBar } from './TabsObjectBar';

/**
 * The shorthand keys double as the registered names, so renaming a component here also changes the
 * name that the native side has to ask for.
 */
const roots = {
  ContactObjectBar,
  EmptyPanel,
  ForeignContentObjectBar,
  FormattingBar,
  GenericAttachmentObjectBar,
  ImageObjectBar,
  KeyboardAreaContainer,
  LinkObjectBar,
  PDFObjectBar,
  RichlinkObjectBar,
  TableObjectBar,
  TabsObjectBar,
  TaskObjectBar,
};

/** A keyboard that hosts the bars itself asks for them by name. */
export function registerNoteEditorNativeComponents(): void {
  // The cast drops the props type of each component, so the compiler can't check the initial props
  // that arrive from native code.
  for (const [name, component] of Object.entries(roots))
    AppRegistry.registerComponent(name, () => component as ComponentType<object>);
}
