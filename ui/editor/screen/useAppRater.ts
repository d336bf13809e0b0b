import { useContext } from 'react';
import { useOneTimeEffect } from '../../data';
import { AppRaterContext } from '../../onboarding/appRater/AppRaterContext';
import type { Editor } from './Editor';

/** Opening a note may be a reason to ask how the user likes the app. */
export function useAppRater(editor: Editor): void {
  editor.appRater = useContext(AppRaterContext);
  const isLoaded = editor.use((state) => state.isContentLoaded && state.noteID !== undefined);
  useOneTimeEffect(isLoaded, () =>
    editor.considerRating((appRater) => {
      const source = editor.state.note?.Attributes.Source.source;
      return appRater.triggerForOpenNote(editor.isNew, source, editor.searchRequest);
    }),
  );
}
