import { type ReactNode, useEffect, useState } from 'react';
import { createLogger } from '../../../core/logger';
import { onLastCall } from '../../data/lastCall';
import { tellOfRefused } from '../attachments/refusedFiles';
import { tellOfFullAccount } from './failures';
import { NoteEditorManager, NoteEditorManagerContext } from './NoteEditorManager';

const logger = createLogger('editor');
/** Lets the first screens load first. */
const AFTER_START_MS = 4000;
/** If several files were chosen together, they are refused one after the other. So wait a moment, and tell the user once. */
const GATHERING_MS = 1000;

/** The common manager for all editors of the signed-in user. It finishes its writes before it is removed. */
export function NoteEditorManagerProvider({ userID, children }: { userID?: string; children: ReactNode }) {
  const [manager] = useState(() => new NoteEditorManager(Number(userID) || undefined));
  useEffect(() => {
    let files: { filename: string }[] = [];
    let timer: ReturnType<typeof setTimeout> | undefined;
    const tellOfFiles = () => {
      tellOfRefused(files, 'filesWaiting');
      files = [];
    };
    const stop = manager.onRefusal(({ noteID, filename, isNotFound, isDenied }) => {
      if (filename !== undefined) {
        files.push({ filename });
        clearTimeout(timer);
        timer = setTimeout(tellOfFiles, GATHERING_MS);
      } else if (!isNotFound && !isDenied) tellOfFullAccount(noteID);
    });
    return () => {
      stop();
      clearTimeout(timer);
    };
  }, [manager]);
  useEffect(() => {
    let stop: (() => void) | undefined;
    let isOver = false;
    const takeIn = async () => {
      const { takeInUnfinished, tellOfLeftFiles } = await import('../attachments/takeInUnfinished');
      if (!isOver) stop = tellOfLeftFiles(manager);
      await takeInUnfinished(manager);
    };
    const timer = setTimeout(
      () => takeIn().catch((error) => logger.error('Files are left over', error)),
      AFTER_START_MS,
    );
    return () => {
      isOver = true;
      clearTimeout(timer);
      stop?.();
    };
  }, [manager]);
  useEffect(() => onLastCall(() => manager.whenAllSaved()), [manager]);
  useEffect(
    () => () => {
      manager
        .destructor()
        .catch((error) => logger.error('Failed to destroy NoteEditorManager on unmount', error));
    },
    [manager],
  );
  return <NoteEditorManagerContext.Provider value={manager}>{children}</NoteEditorManagerContext.Provider>;
}
