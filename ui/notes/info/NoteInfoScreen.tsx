/*
 * Shows the details of one note and starts its export or a change of its place. The note's id
 * comes from the navigation parameters and feeds a subscription, so the rows follow later changes
 * of the note. Each value is turned into a row style and a subtext by one rule, which also covers
 * missing data. Word counts come from the parameters or are worked out here from the text. The
 * location screen gets a callback that saves the chosen place.
 */
import { useEffect, useState } from 'react';
import { ScrollView } from 'react-native';
import { toError } from '../../../core/errors';
import { createLogger, logAndDiscardError } from '../../../core/logger';
import { countText } from '../../../qdml';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import { formatDateToRelative, updateNoteLocationMutation, useSubscription } from '../../data';
import { useNoteName } from '../../data/noteNames';
import { textsOf } from '../../i18n';
import { useNavigation, useSafeAreaInsets, useTheme } from '../../kit';
import { decimalSize } from './decimalSize';
import { noteInfoQuery, noteTextQuery } from './documents';
import { exportNote } from './exportNote';
import type { CountInfo } from './feature';
import type { Point } from './map/projection';
import { NoteInfoMap } from './NoteInfoMap';
import { InfoRowStyle, NoteInfoRow } from './NoteInfoRow';

const logger = createLogger('ui');
const text = textsOf('NoteEditor');
const { LabelKnownValue, LabelUnknownValue, LabelURLValue } = InfoRowStyle;

/** Counted here if the editor hasn't passed the numbers. */
function useCountInfo(id: string, known: CountInfo | undefined): CountInfo | undefined {
  // Numbers that are passed at the first render are the state from the start, and the effect below
  // then ends before it fetches the text.
  const [counted, setCounted] = useState(known);
  useEffect(() => {
    if (known) return;
    // A null text or a failed query leaves the count undefined, and the size row then shows the
    // bytes alone.
    noteTextQuery.execute({ id }).then(
      (content) => content !== null && setCounted(countText(content)),
      (error) => logger.warn('The words can’t be counted', toError(error)),
    );
  }, [id, known]);
  return counted;
}

/**
 * Catches its own failures and logs them, so the promise doesn't reject and the caller may drop
 * it.
 */
async function changePlace(noteID: string, label: string, place: Point | null): Promise<void> {
  try {
    // Spreading null adds nothing, so without a place the mutation gets noteID alone. Latitude 50
    // and longitude 10 are sent as those two with altitude 0.
    await updateNoteLocationMutation.execute({ noteID, ...(place && { ...place, altitude: 0 }) });
    logger.info('Note info changed location:', `[${noteID}]:`, label);
  } catch (error) {
    logger.error('Unable to change location:', `[${noteID}]:`, toError(error));
  }
}

/** When and by whom the note was written, how large it is, and where it belongs. */
export const NoteInfoScreen: Screen = () => {
  useBar({ title: text('noteEditorNoteInfo'), leading: 'close' });
  const navigation = useNavigation<'NoteInfoStack'>();
  // Without the parameter the id is empty, and the subscription below is skipped for it.
  const id = navigation.getParam('noteID', '');
  const { bgPrimaryColor } = useTheme();
  const { bottom } = useSafeAreaInsets();
  const { data: note } = useSubscription(noteInfoQuery, { id }, { skip: !id });
  const name = useNoteName(id, note, undefined);
  const [isExporting, setExporting] = useState(false);
  const count = useCountInfo(id, navigation.getParam('countInfo'));
  // React needs the same hooks in the same order at each render, so every hook of this screen has
  // to stand above this return.
  if (!note) return null;

  const { Editor, Source, Location } = note.Attributes;
  // Bars the export as well as the map: a note in the trash is read-only even if its policy allows
  // editing.
  const isReadOnly = note.inTrash || !note.CommandPolicy.canEditContent;
  // Sizes that are null or missing count as 0. A text of 1,000 bytes with two files of 117 each
  // gives 1,234, shown as 1.23 kB.
  const size = note.attachments.reduce((sum, { data }) => sum + (data.size ?? 0), note.content.size ?? 0);
  const sizeText = count
    ? text('noteInfoSizeInfo', {
        NOTE_SIZE: decimalSize(size),
        WORDS: count.words,
        CHARACTERS: count.charsWithSpaces,
      })
    : decimalSize(size);
  // Anything falsy counts as missing: null, undefined, an empty string, and also a time of 0,
  // which the && in the rows below passes on unformatted.
  const known = (value: string | null | undefined | 0) =>
    value
      ? { rowStyle: LabelKnownValue, subtext: value }
      : { rowStyle: LabelUnknownValue, subtext: text('noteInfoNoDataAvailable') };
  // Kept apart from known, since a source has to become a link and has its own words for when
  // there is none.
  const source = Source?.sourceURL
    ? { rowStyle: LabelURLValue, subtext: Source.sourceURL }
    : { rowStyle: LabelUnknownValue, subtext: text('noteInfoNoSourceAvailable') };
  return (
    <ScrollView style={{ backgroundColor: bgPrimaryColor }} contentContainerStyle={{ paddingBottom: bottom }}>
      <NoteInfoRow id="Title" rowStyle={InfoRowStyle.NoteTitle} text={name} />
      <NoteInfoRow
        id="Created"
        text={text('noteInfoCreated')}
        {...known(note.created && formatDateToRelative(note.created))}
      />
      <NoteInfoRow
        id="CreatedBy"
        text={text('noteInfoCreatedBy')}
        {...known(Editor?.author || note.creator?.label)}
      />
      <NoteInfoRow
        id="Updated"
        text={text('noteInfoUpdated')}
        {...known(note.updated && formatDateToRelative(note.updated))}
      />
      <NoteInfoRow id="UpdatedBy" text={text('noteInfoUpdatedBy')} {...known(Editor?.lastEditedBy)} />
      <NoteInfoRow id="Size" text={text('noteInfoSize')} {...known(sizeText)} />
      <NoteInfoRow id="URL" text={text('noteInfoURL')} hasDivider {...source} />
      <NoteInfoRow
        id="Export"
        rowStyle={InfoRowStyle.Button}
        text={text('noteInfoExport')}
        isDisabled={isReadOnly}
        isBusy={isExporting}
        onPress={() => {
          // Set before the export begins, so the button is already busy during the checks.
          setExporting(true);
          // The query doesn't ask for the id, so it is added here. The button is freed however the
          // export ends, even when it stopped at a check and showed an alert.
          const isExported = exportNote({ ...note, id }).finally(() => setExporting(false));
          // exportNote catches failures of writing and sending, but its earlier checks can still
          // reject, and finally passes that on to here.
          void logAndDiscardError(isExported, 'Could not export the note');
        }}
      />
      <NoteInfoMap
        latitude={Location?.latitude}
        longitude={Location?.longitude}
        isReadOnly={isReadOnly}
        onPress={() =>
          navigation.navigate('NoteInfoLocationScreen', {
            latitude: Location?.latitude ?? null,
            longitude: Location?.longitude ?? null,
            // Bound to this note's id, so the location screen needs to know only the place, or
            // null for none.
            setLocation: (place) => void changePlace(id, note.label, place),
          })
        }
      />
    </ScrollView>
  );
};
