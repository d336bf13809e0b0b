import { type ReactNode, useEffect } from 'react';
import { useShowNoteEditor, useShowSpace } from '../../app/shell/accessors';
import { onIncomingLink } from '../../app/shell/incomingLink';
import { useLatest } from '../../kit';
import { routeLink } from './routeLink';

/** Takes the addresses that lead into the app as long as somebody is signed in. */
export function AuthenticatedAppRouter({ children }: { children: ReactNode }) {
  const actions = useLatest({ showNoteEditor: useShowNoteEditor(), showSpace: useShowSpace() });
  useEffect(() => onIncomingLink((url) => void routeLink(url, actions.current)), [actions]);
  return children;
}
