import { useEffect, useState } from 'react';
import { createLogger } from '../../../core/logger';
import { useOwner } from '../../app/shell/LoggedInContext';
import { endAddition, latestAddition, unfinishedAdditions } from '../../data/additions';
import { noteEditorAllAttachmentsQuery } from '../../editor/attachments/documents';
import { plainSheets, type Sheets, sheetsOf } from '../../editor/attachments/sheet';
import { textsOf } from '../../i18n';
import { showAlert } from '../../kit';

const logger = createLogger('drawing');
const text = textsOf('InkScreen');

/** An attachment that is drawn on. */
export interface DrawnOn {
  kind: 'sketch' | 'picture' | 'pdf';
  noteID: string;
  attachmentID: string;
}
interface Work {
  attachmentID?: string | undefined;
  sheets: ReturnType<typeof plainSheets>;
}

/** Combines two versions of the drawing: the marks of `lost` are drawn over those of `now`. */
function together(now: Sheets, lost: Sheets): Sheets {
  const sheets = new Map(now);
  for (const [page, sheet] of lost) {
    const there = now.get(page);
    const marks = there?.marks ?? [];
    const known = new Set(marks.map((mark) => JSON.stringify(mark)));
    const more = sheet.marks.filter((mark) => !known.has(JSON.stringify(mark)));
    sheets.set(page, { ...sheet, ...there, marks: [...marks, ...more] });
  }
  return sheets;
}

/**
 * Stores the drawing after each stroke. Each user has one record for a new drawing, and one for each attachment that is
 * edited.
 */
function keeperOf(drawnOn: DrawnOn | undefined, owner: number | undefined) {
  const { kind, noteID, attachmentID } = drawnOn ?? {};
  const maker = drawnOn ? `drawing ${kind} ${noteID}` : 'drawing new';
  /** Earlier versions of the app only stored the sheets, under this name. */
  const formerMaker = `drawing ${attachmentID?.replace(/\W/g, '_')}`;
  const { keep, forget } = latestAddition(owner);
  const left: string[] = [];
  return {
    async find(now: Sheets): Promise<Sheets | null> {
      const kept = [...(await unfinishedAdditions(formerMaker)), ...(await unfinishedAdditions(maker))];
      const all = kept.map(({ id, addition: { work } }) => ({
        id,
        ...(Array.isArray(work) ? { attachmentID, sheets: work } : (work as Work)),
      }));
      let found = all.filter((work) => work.attachmentID === attachmentID);
      const isOwn = found.length > 0;
      if (!isOwn && noteID && all.length) {
        // If another device has changed the drawing, it is a new attachment now.
        const attachments = (await noteEditorAllAttachmentsQuery.execute({ id: noteID })) ?? [];
        found = all.filter((work) => !attachments.some(({ id }) => id === work.attachmentID)).slice(-1);
      }
      left.push(...found.map(({ id }) => id));
      const sheets = sheetsOf(found.at(-1)?.sheets);
      if (![...sheets.values()].some(({ marks, view }) => marks.length || view)) return null;
      return isOwn ? sheets : together(now, sheets);
    },
    keep(sheets: Sheets): void {
      void keep(() => ({
        note: '',
        maker,
        work: { attachmentID, sheets: plainSheets(sheets) } satisfies Work,
      }));
    },
    async forget(): Promise<void> {
      await Promise.all([forget(), ...left.splice(0).map(endAddition)]);
    },
  };
}

export interface Beginning {
  /** Empty for new paper. */
  sheets: Sheets;
  /** Whether the app ended before this was saved. */
  isUnsaved: boolean;
}
/**
 * Offers what an earlier run of the app has left of the same drawing.
 */
export function useUnsaved(drawnOn: DrawnOn | undefined, sheets: Sheets) {
  const owner = useOwner();
  const [keeper] = useState(() => keeperOf(drawnOn, owner));
  /** Undefined until it is known. Nothing can be drawn before that, or it would overwrite the old drawing. */
  const [beginning, setBeginning] = useState<Beginning>();
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is asked for once
  useEffect(() => {
    const look = async () => {
      const found = await keeper.find(sheets).catch((error) => {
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
      // Going back doesn't discard anything.
      const options = { cancelable: true, onDismiss: recover };
      showAlert(text('lostInkFoundTitle'), text('lostInkFoundBody'), answers, options);
    };
    void look();
  }, [keeper]);
  return { ...keeper, beginning };
}
