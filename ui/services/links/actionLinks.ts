/** Addresses that begin something in the app: "quilldex://create-note/audio". Widgets and messages know their forms. */
import { createLogger, logAndDiscardError } from '../../../core/logger';
import { deployment } from '../../../protocol/deployment';
import {
  CameraCaptureMode,
  type GivenPlace,
  type NewNoteNavigation,
} from '../../app/shell/NewNoteNavigation';
import type { OpenRoute, RouteName } from '../../base/navigation';
import { PRIVACY_POLICY_URL, recordClientEvent, TERMS_OF_SERVICE_URL } from '../../data';
import { host } from '../../kit';
import { isServiceHost, sharedNoteLinkOf } from './appLinks';

const logger = createLogger('links');

export interface LinkActions
  extends Pick<
    NewNoteNavigation,
    'showNewNoteEditor' | 'showRecorderForNewNote' | 'showAddReminder' | 'showCameraForNewNote'
  > {
  navigate: OpenRoute;
}
interface Link {
  /** From the slash behind the name on. */
  path: string;
  query: URLSearchParams;
  /** As it was written. */
  rest: string;
}
interface Actions extends LinkActions {
  openPublicPage(address: string): Promise<void>;
}
type Act = (actions: Actions, link: Link) => unknown;

const templates: Readonly<Record<string, string>> = {
  '/todo': 'todoList',
  '/meeting': 'meetingNote',
  '/lecture': 'lectureNotes',
  '/idea': 'ideaNote',
};
const placeOf = (query: URLSearchParams): GivenPlace => {
  const [id, ...others] = query.getAll('container_id');
  const type = query.get('container_type') === 'Workspace' ? 'Workspace' : 'Notebook';
  return {
    createdFromWidget: query.get('widget') === 'true',
    ...(id && !others.length && { container: { id, type } }),
  };
};
const createNote: Act = async (actions, { path, query }) => {
  const place = placeOf(query);
  const record = (kind: string, action: string, label: string) =>
    recordClientEvent(
      place.createdFromWidget
        ? { category: 'widget', action: 'launch-action', label: kind }
        : { category: 'note', action, label: `deep-link>${label}` },
    );
  if (path === '/blank') {
    record('text', 'create-text', 'blank-note');
    return actions.showNewNoteEditor(place);
  }
  if (path === '/audio') {
    record('audio', 'create-text', 'audio-microtemplate');
    return actions.showRecorderForNewNote(place);
  }
  if (path === '/reminder') {
    record('reminder', 'create-reminder', 'reminder');
    return actions.showAddReminder(place);
  }
  const id = templates[path];
  if (!id) return;
  const label = `deep-link>${path.slice(1)}-microtemplate`;
  recordClientEvent({ category: 'note', action: 'create-text', label });
  const { fullMicrotemplateData } = await import('../../onboarding/microtemplates/microtemplates');
  const { IdeaMicrotemplate } = await import('../../onboarding/microtemplates/bodies');
  const { title, content } = fullMicrotemplateData[id]!;
  // What people are offered for their first note. The template of that name is another one.
  const noteContent = path === '/idea' ? IdeaMicrotemplate() : content();
  return actions.showNewNoteEditor({ ...place, label: title(), noteContent });
};

const isHelpOrLegal = ({ origin, pathname }: URL): boolean =>
  [PRIVACY_POLICY_URL, TERMS_OF_SERVICE_URL].includes(origin + pathname) ||
  (origin === `https://${deployment.helpHost}` && pathname.startsWith('/hc/'));
/**
 * Whatever opens within the app looks like a part of it. Strangers write on other sites and in public notes, and other pages
 * of the service do what their address says, such as signing somebody in.
 */
const openWebView: Act = ({ navigate, openPublicPage }, { rest }) => {
  const url = new URL(host().fromOutside(new URL(rest.slice(1)).href));
  if (!/^https?:$/.test(url.protocol)) return;
  recordClientEvent({ category: 'help', action: 'view', label: 'deep-link>web-view' });
  if (isHelpOrLegal(url)) return navigate('WebBrowserScreen', { url: url.href });
  if (sharedNoteLinkOf(url.href)) return openPublicPage(url.href);
  if (isServiceHost(url.hostname)) throw new Error('This page of the service doesn’t open in the app');
  return host().openURL(url.href);
};

/** Other apps hear by an address of theirs what has become of the page that they wanted to have clipped. */
const clipPage: Act = ({ navigate }, { path, query }) => {
  const url = query.get('url') ?? '';
  if (path !== '/clip' || !/^https?:\/\//i.test(url)) return;
  const answers = { clipped: 'x-success', error: 'x-error', cancel: 'x-cancel' } as const;
  navigate('SnarferStack', {
    url,
    clipResult(result) {
      const answer = query.get(answers[result]) ?? '';
      if (/^https?:\/\//i.test(answer))
        void logAndDiscardError(host().openURL(answer), 'The answer could not be delivered');
    },
  });
};

const opens =
  (route: RouteName): Act =>
  ({ navigate }) =>
    navigate(route, {});
const acts: Readonly<Record<string, Act>> = {
  'create-note': createNote,
  'open-camera'({ showCameraForNewNote }) {
    recordClientEvent({ category: 'quilldex-camera', action: 'view', label: 'deep-link>camera' });
    showCameraForNewNote(CameraCaptureMode.Auto);
  },
  'open-web-view': openWebView,
  'x-callback-url': clipPage,
  'all-notes': opens('NoteList'),
  home: opens('Home'),
  'create-notebook': opens('NotebookEditingStack'),
  'create-tag': opens('TagEditingStack'),
};

/** Does what the address asks for. Never fails; one that asks for nothing known has no effect. */
export async function followActionLink(address: string, actions: Actions): Promise<void> {
  const { hostname, pathname: path, search, searchParams: query } = new URL(address);
  try {
    await acts[hostname.toLowerCase()]?.(actions, { path, query, rest: path + search });
  } catch (error) {
    logger.error('Could not follow a link into the app:', address, error);
  }
}
