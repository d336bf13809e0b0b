/*
 * Turns the editor's state into loading flags for the measurement hooks and, once the note is
 * loaded, sends the view event that was left in the navigation parameters.
 */
import {
  type Measurement,
  MetricName,
  recordClientEvent,
  useBooleanToggleMeasurement,
  useOneTimeEffect,
} from '../../data';
import { useNavigation } from '../../kit';
import type { Editor } from './Editor';

/** Records how long the note took to load, and from where it was opened. */
export function useLoadTimeMeasurements(editor: Editor, parent: Measurement | undefined): void {
  const { getParam, setParams } = useNavigation<'NoteEditor'>();
  const noteGuid = editor.use((state) => state.noteID);
  const isContentLoaded = editor.use((state) => state.isContentLoaded);
  const isDataLoaded = editor.use((state) => state.note !== undefined);
  // Content can be there before the note has an ID, so both are required; the event below needs
  // the ID.
  const isLoaded = isContentLoaded && noteGuid !== undefined;
  useBooleanToggleMeasurement(isLoaded, MetricName.NoteEditorLoad, parent);
  useBooleanToggleMeasurement(isContentLoaded, MetricName.NoteEditorCELoad, parent, isDataLoaded);
  useOneTimeEffect(isLoaded, (loadTime) => {
    const event = getParam('noteViewEvent');
    if (!event) return;
    recordClientEvent({ ...event, loadTime, noteGuid });
    // Clears the event after use, so that a later mount with the same parameters doesn't record
    // this opening twice.
    setParams({ noteViewEvent: undefined });
  });
}
