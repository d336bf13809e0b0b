import { useEffect, useState } from 'react';
import { createLogger } from '../../../core/logger';
import { useOwner } from '../../app/shell/LoggedInContext';
import { endAddition, latestAddition, unfinishedAdditions } from '../../data/additions';
import { plainSheets, type Sheets, sheetsOf } from '../../editor/attachments/sheet';
import { textsOf } from '../../i18n';
import { showAlert } from '../../kit';

const logger = createLogger('drawing');
const text = textsOf('InkScreen');

/** What is drawn is on the disk after each stroke. Each user has one new drawing, and one for each that is drawn on. */
function keeperOf(name: string, owner: number | undefined) {
  const maker = `drawing ${name}`;
  const { keep, forget } = latestAddition(owner);
  const left: string[] = [];
  return {
    async find(): Promise<Sheets | null> {
      const found = await unfinishedAdditions(maker);
      left.push(...found.map(({ id }) => id));
      const sheets = sheetsOf(found.at(-1)?.addition.work);
      return [...sheets.values()].some(({ marks, view }) => marks.length || view) ? sheets : null;
    },
    keep(sheets: Sheets): void {
      void keep(() => ({ note: '', maker, work: plainSheets(sheets) }));
    },
    async forget(): Promise<void> {
      await Promise.all([forget(), ...left.splice(0).map(endAddition)]);
    },
  };
}

export interface Beginning {
  /** Empty for new paper. */
  sheets: Sheets;
  /** The app has ended before this was saved. */
  isUnsaved: boolean;
}
/**
 * Offers what an earlier run of the app has left of the same drawing.
 */
export function useUnsaved(attachmentID: string | undefined, sheets: Sheets) {
  const owner = useOwner();
  const name = attachmentID?.replace(/\W/g, '_') ?? 'new';
  const [keeper] = useState(() => keeperOf(name, owner));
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
  }, [keeper]);
  return { ...keeper, beginning };
}
