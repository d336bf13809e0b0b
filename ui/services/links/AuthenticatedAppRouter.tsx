/*
 * Connects the signed-in app to addresses and files that arrive from outside, and renders its
 * children unchanged. Addresses that come while it is mounted go to routeLink, the launch address
 * goes to followOutsideLink, and opened files go to openFiles, all with one shared set of actions.
 * Once the first screen is shown, it also resumes imports and business cards that an earlier run
 * left unfinished.
 */
import { type ReactNode, useContext, useEffect } from 'react';
import { createLogger } from '../../../core/logger';
import { useNavigator } from '../../app/navigation/controller';
import { useShowNoteEditor, useShowSpace } from '../../app/shell/accessors';
import { isNoteInEditMode } from '../../app/shell/appTree';
import { onIncomingLink } from '../../app/shell/incomingLink';
import { useOwner } from '../../app/shell/LoggedInContext';
import { AppNavigationNewNoteEditorContext } from '../../app/shell/NewNoteNavigation';
import { MAKER } from '../../app/shell/takenPictures';
import { isFirstScreenShown } from '../../base/firstScreen';
import { unfinishedAdditions } from '../../data';
import { host, useLatest } from '../../kit';
import { RemoteNotificationsContext } from '../messages/RemoteNotificationsProvider';
import { IMPORT_MAKER } from './importedFile';
import { followOutsideLink } from './outside';
import { routeLink } from './routeLink';

const logger = createLogger('links');

/** Takes the addresses that lead into the app while an account is signed in. */
export function AuthenticatedAppRouter({ children }: { children: ReactNode }) {
  const newNote = useContext(AppNavigationNewNoteEditorContext);
  const navigator = useNavigator();
  // The handlers read `current` when something arrives, not when they subscribe, so they don't
  // have to subscribe again whenever an action changes.
  const actions = useLatest({
    ...newNote,
    owner: useOwner(),
    navigate: navigator.root.navigate,
    isWriting: () => isNoteInEditMode(navigator.state),
    showNoteEditor: useShowNoteEditor(),
    showSpace: useShowSpace(),
  });
  const { didLoadRouting, setLastOpenedDeepLinkTime } = useContext(RemoteNotificationsContext);
  useEffect(
    () =>
      onIncomingLink((url) => {
        setLastOpenedDeepLinkTime(Date.now());
        void routeLink(url, actions.current);
      }),
    [actions, setLastOpenedDeepLinkTime],
  );
  useEffect(() => {
    // This path asks the user before actions such as recording audio.
    const link = host().launchLink.take();
    if (!link) return;
    setLastOpenedDeepLinkTime(Date.now());
    void followOutsideLink(link, actions.current);
  }, [actions, setLastOpenedDeepLinkTime]);
  useEffect(
    () =>
      host().openedFiles.onOpen(async (files) => {
        const { openFiles } = await import('./openFiles');
        await openFiles(files, actions.current);
      }),
    [actions],
  );
  const isShown = isFirstScreenShown.use();
  // The two jobs run side by side and catch their own errors, so a failed import doesn't keep the
  // cards from being finished. Their modules are loaded only if something is left.
  useEffect(() => {
    if (!isShown) return;
    const finish = async () => {
      const left = await unfinishedAdditions(IMPORT_MAKER);
      if (left.length) await (await import('./openFiles')).finishImports(left);
    };
    finish().catch((error) => logger.error('An import that was cut off doesn’t go on', error));
    const finishCards = async () => {
      if ((await unfinishedAdditions(MAKER)).length)
        await (await import('../../capture/camera/useTakenPictures')).finishCards();
    };
    finishCards().catch((error) => logger.error('A business card is still without its note', error));
  }, [isShown]);
  // Effects run in the order they are written, so on mount the listeners above are attached before
  // this is called.
  useEffect(didLoadRouting, [didLoadRouting]);
  return children;
}
