/*
 * Lets the user choose a notebook or space and moves a note there. useOpening first looks up where
 * the note is now, and until it answers only the background is drawn. A press on a row merely
 * stores the pick, which the done button then passes to move; the creation rows push another
 * screen whose callback starts the move at once. Both ways end in the same moveNote call, whose
 * callbacks close the screen and carry a new note id to the calendar, the pin and the open routes.
 */
import { useContext, useEffect, useRef, useState } from 'react';
import { View } from 'react-native';
import { createLogger } from '../../../../core/logger';
import { NavigatorContext } from '../../../app/navigation/controller';
import type { Screen } from '../../../app/navigation/routes';
import { useShowNoteEditor } from '../../../app/shell/accessors';
import { useBar } from '../../../app/shell/useBar';
import { InFrontContext } from '../../../base/back';
import { allRoutes } from '../../../base/tree';
import { useWork } from '../../../base/useWork';
import { useCalendarStore } from '../../../calendar/store/useCalendar';
import { useIsBusinessUser } from '../../../data';
import { textsOf } from '../../../i18n';
import { DoneButton, useNavigation, useTheme } from '../../../kit';
import { keepPinned, useCurrentPinnedNote } from '../../options/pinning';
import type { ContainerItem } from './containerSections';
import { noteContainerQuery } from './documents';
import { type MoveTarget, moveNote } from './moveNote';
import { NotebookAndSpaceSelection } from './NotebookAndSpaceSelection';

const logger = createLogger('ui');
const text = textsOf('NoteEditor');

interface Opening {
  initial?: Pick<MoveTarget, 'id' | 'label'>;
  expanded: string[];
}
/** Where the note is when the screen opens; nothing until that is known. */
function useOpening(noteID: string): Opening | undefined {
  const [opening, setOpening] = useState<Opening>();
  useEffect(() => {
    // Guards against an answer that arrives after the screen has gone or after noteID has changed,
    // which would otherwise set the place of the wrong note.
    let isShown = true;
    const take = (found: Opening) => {
      if (isShown) setOpening(found);
    };
    noteContainerQuery.execute({ id: noteID }).then(
      (container) => {
        // A missing container and a failed query both end in an opening without a place. The
        // screen can then still be used, with nothing selected and nothing expanded.
        if (!container) return take({ expanded: [] });
        const { id, label, parent, stack } = container;
        // The parent is preferred to the stack. Whichever is found starts expanded, so that the
        // container inside it can be seen.
        const above = parent?.id ?? stack?.id;
        take({ initial: { id, label }, expanded: above ? [above] : [] });
      },
      (error) => {
        logger.error('Could not get note data: ', error);
        take({ expanded: [] });
      },
    );
    return () => {
      isShown = false;
    };
  }, [noteID]);
  return opening;
}

const creationRow = (key: string, label: string, type: ContainerItem['type'], onPress: () => void) => ({
  key,
  id: '',
  label,
  type,
  isCurrent: false,
  isExpanded: false,
  nestedValue: 0,
  canExpand: false,
  onPress,
});

export const MoveNoteCreation: Screen = () => {
  const navigation = useNavigation<'MoveNoteStack'>();
  const noteID = navigation.getParam('noteID');
  const navigator = useContext(NavigatorContext);
  const showNoteEditor = useShowNoteEditor();
  const calendar = useCalendarStore();
  const pinned = useCurrentPinnedNote();
  const isBusiness = useIsBusinessUser();
  const { bgPrimaryColor } = useTheme();
  const opening = useOpening(noteID);
  const [picked, setPicked] = useState<MoveTarget>();
  // Pressing the place where the note already is doesn't count as a pick, so the done button is
  // disabled again. If the present place is unknown, any pick counts.
  const isPicked = picked !== undefined && picked.id !== opening?.initial?.id;
  const waiting = useRef<AbortController>(undefined);
  const isInFront = useContext(InFrontContext);
  useEffect(() => {
    // The cleanup runs when the screen stops being in front or unmounts, and aborts the move
    // started last. It reads the ref only then, so it finds a controller that was created after
    // this effect ran.
    if (isInFront) return () => waiting.current?.abort();
  }, [isInFront]);

  const [move] = useWork((target: MoveTarget) => {
    // Each move needs a fresh controller, since an aborted signal stays aborted.
    waiting.current = new AbortController();
    return moveNote(noteID, target, {
      cancelled: waiting.current.signal,
      close: () => navigation.pop(),
      async onNewID(id) {
        calendar.followNote(noteID, id);
        // Only the pin of this very note is carried over to the new id; a pin on another note is
        // left alone.
        if (pinned?.id === noteID) keepPinned(id);
        if (!navigation.getParam('staysClosed')) await showNoteEditor(id, { replaceScreen: true });
        // Screens below this one may show the note, too, and need its new id.
        for (const route of navigator ? allRoutes(navigator.state) : [])
          if (route.params?.noteID === noteID) navigator?.at(route).setParams({ noteID: id });
      },
    });
  });
  useBar({
    title: text('moveNoteTitle'),
    leading: 'cancel',
    buttons: <DoneButton disabled={!isPicked} onPress={() => picked && move(picked)} />,
  });

  if (!opening) return <View style={{ flex: 1, backgroundColor: bgPrimaryColor }} />;
  // Fixes the kind now and takes the id and label from the creating screen later. It calls move
  // directly, so the pick and the done button are not involved.
  const moveToNew = (kind: MoveTarget['kind']) => (id: string, label: string) =>
    move({ id, label, kind, isNew: true });
  const newNotebook = {
    ...creationRow('createNewNotebookRow', text('newNotebookActionTitle'), 'Notebook', () =>
      navigation.push('NotebookEditingStack', {
        onNotebookCreated: moveToNew('notebook'),
        disableOpenNotebookOnCreation: true,
      }),
    ),
    isCreateNewNotebook: true,
  };
  const newSpace = {
    ...creationRow('createNewSpaceRow', text('newSpaceActionTitle'), 'Workspace', () =>
      navigation.push('SpaceEditingStack', {
        onSpaceCreated: moveToNew('space'),
        disableOpenSpaceOnCreation: true,
      }),
    ),
    isCreateNewSpace: true,
  };
  // Until a row is pressed, the selection shows the note's present place.
  return (
    <NotebookAndSpaceSelection
      allowDisable
      selectedOptionID={(picked ?? opening.initial)?.id}
      initialExpandedContainers={opening.expanded}
      createNewNotebookItem={newNotebook}
      // The service makes spaces for businesses alone.
      createNewSpaceItem={isBusiness ? newSpace : undefined}
      onPressRow={(id, label, kind) => setPicked({ id, label, kind })}
    />
  );
};
