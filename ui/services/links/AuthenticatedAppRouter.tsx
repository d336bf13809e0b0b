import { type ReactNode, useContext, useEffect } from 'react';
import { useNavigator } from '../../app/navigation/controller';
import { useShowNoteEditor, useShowSpace } from '../../app/shell/accessors';
import { onIncomingLink } from '../../app/shell/incomingLink';
import { AppNavigationNewNoteEditorContext } from '../../app/shell/NewNoteNavigation';
import { host, useLatest } from '../../kit';
import { RemoteNotificationsContext } from '../messages/RemoteNotificationsProvider';
import { followOutsideLink } from './outside';
import { routeLink } from './routeLink';

/** Takes the addresses that lead into the app while an account is signed in. */
export function AuthenticatedAppRouter({ children }: { children: ReactNode }) {
  const newNote = useContext(AppNavigationNewNoteEditorContext);
  const { navigate } = useNavigator().root;
  const actions = useLatest({
    ...newNote,
    navigate,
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
