import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { uuid } from '../../../core/ids';
import { createLogger } from '../../../core/logger';
import { PageFrame } from '../../../host/web/PageFrame';
import { type CeSetupConfig, commandOf, type ResourceDictionary } from '../../../pages/editor/protocol';
import { featuresEnabled } from '../../data/features';
import { withPicture } from '../attachments/fileActions';
import { EditorPage, type ToldNotification } from '../page/EditorPage';
import type { Editor } from './Editor';
import { headerOf } from './header/noteHeader';
import { descriptorsOf, pageWords } from './opening';

const logger = createLogger('editor');

/** The contents to print. Each time, a new page is used, whatever has happened to the last one. */
export interface Printout {
  key: string;
  setup: CeSetupConfig;
}

export const printNote = (editor: Editor): void =>
  void print(editor).catch((error) => logger.error('The note could not be printed', error));
async function print(editor: Editor): Promise<void> {
  const { page, state } = editor;
  const { note } = state;
  if (!page || !note) return;
  logger.info(`Loading note for printing: [${note.id}]:`, note.label);
  const { qdml, taskGroups: tasks } = await page.readNote();
  const taskGroups = featuresEnabled.tasks ? tasks : undefined;
  // Include the pictures, since nothing can be loaded while it is being printed.
  const files = await Promise.all(Object.values(descriptorsOf(note)).map((file) => withPicture(file)));
  const resources: ResourceDictionary = Object.fromEntries(files.map((file) => [file.hash, file]));
  editor.set({
    printout: {
      key: uuid(),
      setup: {
        global: pageWords(),
        rte: { active: false, viewMode: true, qdml, resources, ...(taskGroups && { taskGroups }) },
        ...(taskGroups && { task: {} }),
        noteLayout: { useFullWidth: true },
        note: { ...headerOf(note), guid: note.id, title: editor.titleInPage },
        darkmode: false,
      },
    },
  });
}

/** Draws the note again for the printer, invisibly and in the light theme. */
export function PrintingPage({ editor, html }: { editor: Editor; html: string }) {
  useEffect(() => {
    // With the focus outside of the note's page, such as in the list beside it, that doesn't get the key.
    const answer = (event: KeyboardEvent) => {
      if (commandOf(event) !== 'p' || !editor.isInFront || !editor.state.isContentLoaded) return;
      event.preventDefault();
      printNote(editor);
    };
    addEventListener('keydown', answer);
    return () => removeEventListener('keydown', answer);
  }, [editor]);
  const printout = editor.use((state) => state.printout);
  return printout ? <Printing key={printout.key} editor={editor} html={html} setup={printout.setup} /> : null;
}

function Printing({ editor, html, setup }: { editor: Editor; html: string; setup: CeSetupConfig }) {
  // Don't use the theme of the screen on paper.
  const [light] = useState(() => html.replace('<html class="dark"', '<html'));
  const hear = ({ name }: ToldNotification, page: EditorPage) => {
    if (name === 'ready') page.send('setup', setup);
    else if (name === 'contentLoaded') page.send('print');
    else if (name === 'printed') editor.set({ printout: undefined });
  };
  return (
    <View style={[StyleSheet.absoluteFill, styles.hidden]}>
      <PageFrame html={light} canPrint onPort={(port) => new EditorPage(port, hear)} />
    </View>
  );
}

const styles = StyleSheet.create({ hidden: { opacity: 0, pointerEvents: 'none', zIndex: -1 } });
