import { beforeAll, expect, vi } from 'vitest';
import { page } from 'vitest/browser';
import { NotFoundError, PermissionError } from '../../../core/errors';
import { md5 } from '../../../core/md5';
import { applyBlockChanges, type BlockChanges } from '../../../qdml';
import { InFrontContext } from '../../base/back';
import { NavigationContext } from '../../base/navigation';
import { destroyWatcherCache } from '../../data/client';
import { testDataLayer } from '../../data/testDataLayer';
import { FontScaleProvider, TraitCollectionProvider } from '../../kit';
import { fakeNavigation } from '../../kit/testNavigation';
import { show } from '../../kit/testScreen';
import { loadPageText } from '../page/pageText';
import { NoteEditorManagerProvider } from '../session/NoteEditorManagerProvider';
import { NoteEditor } from './NoteEditor';

// The page is built when it is first asked for. On a busy machine a test has no time for that.
beforeAll(async () => void (await loadPageText()));

export async function tidyUp(): Promise<void> {
  vi.restoreAllMocks();
  // What was told, or asked of who makes a first note, stays until it is answered, and would lie over the next test's screen.
  const answer = page.getByRole('alertdialog').getByRole('button', { name: /^(OK|Not now)$/ });
  while (answer.query()) await answer.click();
}

/** Keeps what the app says to the page from it. */
export function deafen(): { fn: string; args: unknown[] }[] {
  const { postMessage } = MessagePort.prototype;
  const unheard: { fn: string; args: unknown[] }[] = [];
  vi.spyOn(MessagePort.prototype, 'postMessage').mockImplementation(function (this: MessagePort, message) {
    if (message?.fn) unheard.push(message);
    else postMessage.call(this, message);
  });
  return unheard;
}

interface OpenEditor extends Awaited<ReturnType<typeof show>> {
  /** Takes away the editor that covers the others. */
  leaveTop(): Promise<void>;
  note: { content: string; isDeleted: boolean; inTrash: boolean };
  /** Texts that are answered before the present one. */
  old: string[];
  log: string[];
  dataLayer: ReturnType<typeof testDataLayer>;
  isReady(): Promise<void>;
}

/**
 * One empty note, open for writing, in several editors over each other if asked. What the data layer is asked is
 * answered by `answers` first.
 */
export async function edit(
  answers: Parameters<typeof testDataLayer>[0] = {},
  editors = 1,
  navigation = fakeNavigation(),
  contentClass: string | null = null,
  isNew = false,
): Promise<OpenEditor> {
  const note = { content: '<qd-note></qd-note>', isDeleted: false, inTrash: false };
  const old: string[] = [];
  const kept: BlockChanges[] = [];
  const log: string[] = [];
  destroyWatcherCache();
  const dataLayer = testDataLayer({
    Note: ({ id }) => {
      if (note.isDeleted && id === 'n') throw new NotFoundError('n', 'It was deleted');
      const content = old.shift() ?? note.content;
      return {
        id: 'n',
        label: 'Plan',
        isUntitled: false,
        deleted: null,
        inTrash: note.inTrash,
        Attributes: { contentClass, Reminder: null, Source: { sourceURL: null } },
        parent: null,
        tags: [],
        content: { content, hash: md5(content) },
        CommandPolicy: { canEditContent: !note.inTrash, canEditLabel: !note.inTrash },
        attachments: [],
      };
    },
    noteTakeDraft: () => ({ text: null, label: null }),
    noteKeepDraft: ({ changes }) => {
      if (changes) kept.push(changes as BlockChanges);
      return { isKept: true };
    },
    noteSaveDraft: () => {
      if (kept.length) note.content = applyBlockChanges('<qd-note></qd-note>', kept);
      return { success: true };
    },
    noteDropDraft: () => ({ success: true }),
    noteCreate: ({ noteContent }) => {
      note.content = noteContent as string;
      return { result: 'n' };
    },
    noteSetContent: ({ noteContent }) => {
      note.content = noteContent as string;
      return { result: md5(note.content) };
    },
    noteRestore() {
      throw new PermissionError('cannot restore from trash');
    },
    ...answers,
  });
  const shown = (count: number) => (
    <TraitCollectionProvider>
      <FontScaleProvider>
        <NavigationContext.Provider value={navigation}>
          <NoteEditorManagerProvider>
            {Array.from({ length: count }, (_, i) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: they are a stack
              <InFrontContext.Provider key={i} value={i === count - 1}>
                <NoteEditor {...(!isNew && { noteID: 'n' })} onClose={() => log.push('closed')} />
              </InFrontContext.Provider>
            ))}
          </NoteEditorManagerProvider>
        </NavigationContext.Provider>
      </FontScaleProvider>
    </TraitCollectionProvider>
  );
  const screen = await show(shown(editors));
  const isReady = () => expect.poll(() => document.activeElement?.tagName).toBe('IFRAME');
  return { ...screen, leaveTop: () => screen.redraw(shown(editors - 1)), note, old, log, dataLayer, isReady };
}
