import { useContext, useEffect, useState } from 'react';
import { createLogger, logAndDiscardError } from '../../../core/logger';
import { LoggedInContext } from '../../app/shell/LoggedInContext';
import { latestFile } from '../../base/latestFile';
import { textsOf } from '../../i18n';
import { host, showAlert } from '../../kit';
import { parseSheets, type Sheets, writeSheets } from './parseSheet';

const logger = createLogger('drawing');
const text = textsOf('InkScreen');

/** Nobody comes back to what has waited longer. */
const LONGEST_WAIT_MS = 90 * 24 * 60 * 60 * 1000;
async function forgetOld(folder: string, wanted: string): Promise<void> {
  const { files } = host();
  for (const name of await files.list(folder).catch(() => [])) {
    const path = `${folder}/${name}`;
    const age = Date.now() - (await files.getFile(path)).lastModified;
    if (name !== wanted && age > LONGEST_WAIT_MS) await files.unlink(path);
  }
}

/** What is drawn is on the disk after each stroke. */
function keeperOf(path: string) {
  const { files } = host();
  const { keep, forget } = latestFile(path);
  return {
    async find(): Promise<Sheets | null> {
      if (!(await files.exists(path))) return null;
      const sheets = parseSheets(await files.readText(path));
      return [...sheets.values()].some(({ marks, view }) => marks.length || view) ? sheets : null;
    },
    keep: (sheets: Sheets) => keep(() => writeSheets(sheets)),
    forget,
  };
}

export interface Beginning {
  /** Empty for new paper. */
  sheets: Sheets;
  /** The app has ended before this was saved. */
  isUnsaved: boolean;
}
/**
 * Offers what an earlier run of the app has left of the same drawing. Each user has one new drawing, and one for each
 * attachment that is drawn on.
 */
export function useUnsaved(attachmentID: string | undefined, sheets: Sheets) {
  const { userID } = useContext(LoggedInContext);
  const name = attachmentID?.replace(/\W/g, '_') ?? 'new';
  const folder = `${host().files.documentsDir}/drawings/${userID}`;
  const [keeper] = useState(() => keeperOf(`${folder}/${name}`));
  /** Nothing is drawn before it is known, or it would take the old drawing's place. */
  const [beginning, setBeginning] = useState<Beginning>();
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is asked for once
  useEffect(() => {
    const look = async () => {
      const found = await keeper.find().catch((error) => {
        logger.error('An unsaved drawing can’t be read', error);
        return null;
      });
      setBeginning({ sheets, isUnsaved: false });
      if (!found) return;
      const recover = () => setBeginning({ sheets: found, isUnsaved: true });
      const answers = [
        { text: text('lostInkFoundCancel'), style: 'cancel' as const, onPress: () => void keeper.forget() },
        { text: text('lostInkFoundAccept'), onPress: recover },
      ];
      // A step back throws nothing away.
      const options = { cancelable: true, onDismiss: recover };
      showAlert(text('lostInkFoundTitle'), text('lostInkFoundBody'), answers, options);
    };
    void look();
    void logAndDiscardError(forgetOld(folder, name), 'Old drawings stay on the disk');
  }, [keeper]);
  return { ...keeper, beginning };
}
