import { type ReactNode, useContext, useEffect } from 'react';
import { useNavigator } from '../../app/navigation/controller';
import { useShowNoteEditor, useShowSpace } from '../../app/shell/accessors';
import { isNoteInEditMode } from '../../app/shell/appTree';
import { onIncomingLink } from '../../app/shell/incomingLink';
import { AppNavigationNewNoteEditorContext } from '../../app/shell/NewNoteNavigation';
import { host, useLatest } from '../../kit';
import { RemoteNotificationsContext } from '../messages/RemoteNotificationsProvider';
import { followOutsideLink } from './outside';
import { routeLink } from './routeLink';

/** Takes the addresses that lead into the app while an account is signed in. */
export function AuthenticatedAppRouter({ children }: { children: ReactNode }) {
  const newNote = useContext(AppNavigationNewNoteEditorContext);
  const navigator = useNavigator();
  const actions = useLatest({
    ...newNote,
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
  useEffect(didLoadRouting, [didLoadRouting]);
  return children;
}
