import { createContext, type ReactNode, useCallback, useMemo, useRef } from 'react';
import { logAndDiscardError, logger } from '../../../core/logger';
import type { ParamsOf } from '../../base/navigation';
import { findRoute } from '../../base/tree';
import {
  beginMeasurement,
  gql,
  MetricName,
  NoteListQuery,
  NoteListQueryType,
  notebookAcceptInviteMutation,
  notebookStackQuery,
  savedSearchQueryQuery,
  tagLabelQuery,
} from '../../data';
import { I18NTable, translate } from '../../i18n';
import {
  hideSpinner,
  host,
  type Navigation,
  type RouteParams,
  showAlert,
  showNoConnection,
  showSpinner,
  useTraitCollection,
} from '../../kit';
import {
  getParsedQuery,
  hasValidAny,
  type SearchFilter,
  sanitizeQuotes,
} from '../../notes/search/grammar/index';
import { type Navigator, useNavigator } from '../navigation/controller';
import { getNavigationData, paramsOf } from './appTree';
import type { NoteCreationAttachmentType } from './NewNoteNavigation';

/** Where a new note goes. */
export interface NotePlace {
  container: { id: string; type: 'Notebook' | 'Workspace' };
  tags?: string[];
}
export interface NewNoteParams extends Partial<NotePlace> {
  label?: string;
  noteContent?: string;
  taskNote?: boolean;
  /** The template that it begins with. */
  templateGuid?: string;
  createdFromWidget?: boolean;
  /** Files or pictures, or an HTML text. */
  initialAttachment?: {
    attachment?: readonly unknown[] | string;
    attachmentType: NoteCreationAttachmentType;
  };
  initialReminder?: { reminderTime?: number; reminderOrder?: number };
  initialLocation?: { latitude: number; longitude: number; altitude?: number };
}
/** Parameters for opening the editor. Those that only matter in the first moments aren't restored after a restart. */
export interface NoteEditorParams {
  /** Without it a new note is begun. */
  noteID?: string;
  newNoteParams?: NewNoteParams;
  /** Opens the note in the current editor, instead of a new one over it. */
  replaceScreen?: boolean;
  targetList?: NoteListQuery;
  shareKey?: string;
  isSharedTemplate?: boolean;
  formattingBarOwner?: string;
  hideKeyboardOnOpen?: boolean;
  /** Words that are marked. */
  searchRequest?: string;
  /** What the editor does once the note is shown. */
  thenDo?: 'findAndReplace' | 'print' | 'saveAsTemplate';
  /** Recorded by the editor once the note has loaded. */
  noteViewEvent?: { category: string; action: string; label?: string };
  isExpandDisabled?: boolean;
  /** A tour dims the note and its bar. */
  overlayHeader?: boolean;
  isNoteInEditState?: boolean;
}

/** Opens what the user asks for, wherever the window's size lets it show. No action ever fails to its caller. */
export interface AppNavigation {
  isNoteEditorShowing(): boolean;
  isNoteEditorShowingInDetail(): boolean;
  showSearchAttachments(): void;
  /** Without a note's id a new note is begun. */
  showNoteEditor(noteID?: string, params?: NoteEditorParams, newNoteParams?: NewNoteParams): Promise<void>;
  /** With `isWriting`, the field of a chat beside its list gets the focus. */
  showThread(threadID: string, isWriting?: boolean): void;
  showNoteList(query: NoteListQuery): void;
  showNotebook(notebookID: string, acceptInvite?: boolean): void;
  showSpace(spaceID: string): void;
  showSavedSearchResults(id: string, label: string, query?: string): void;
  showTag(tagID: string, label?: string): void;
  showSearch(): void;
  showWebClipScreen(url: string, clipResult: (result: string, noteID?: string) => void): void;
  closeDrawer(): void;
}
export const AppNavigationContext = createContext<AppNavigation>({
  isNoteEditorShowing: () => false,
  isNoteEditorShowingInDetail: () => false,
  showSearchAttachments() {},
  showNoteEditor: async () => {},
  showThread() {},
  showNoteList() {},
  showNotebook() {},
  showSpace() {},
  showSavedSearchResults() {},
  showTag() {},
  showSearch() {},
  showWebClipScreen: (_, clipResult) => clipResult('error'),
  closeDrawer() {},
});

/** Doesn't wait for files that are being sent. */
const downloadMutation = gql('mutation { ForceDownsync(wait: true) { success } }');
const notePlaceQuery = gql(
  'query NotePlace($id: String!) { Note(id: $id) { parent { ... on Notebook { id stack { ... on Stack { id } } } } tags { ... on Tag { id } } } }',
);

function topRoute(navigator: Navigator) {
  const route = getNavigationData(navigator.state).mainStackRoutes.at(-1);
  if (!route) logger.error('Unexpected navigator structure:', navigator.state);
  return route;
}
/** Whether a screen already shows this. A detail view that is hidden because the window is narrow doesn't count. */
const isOnTop = (navigator: Navigator, name: string, param: string, id: string): boolean => {
  const route = topRoute(navigator);
  return route?.name === name && route.params?.[param] === id;
};
const topParam = <T,>(navigator: Navigator, name: string): T | null =>
  (paramsOf(topRoute(navigator))[name] as T | undefined) || null;
function topList(navigator: Navigator): { routeName: string | null; query: NoteListQuery | null } {
  const route = topRoute(navigator);
  if (!route) return { routeName: null, query: null };
  const query = paramsOf(route).query as NoteListQuery | undefined;
  return {
    routeName: route.name,
    query: query ?? (route.name === 'NoteList' ? NoteListQuery.allNotesQuery() : null),
  };
}

/** A search that begins with one filter and no words. */
const searchOf = (filter: SearchFilter): RouteParams => ({
  searchRequest: '',
  performSearch: true,
  savedSearch: null,
  passedFilters: [filter],
});
const showTagImpl = async (push: Navigation['push'], tagID: string, label?: string): Promise<void> => {
  try {
    const text = label ?? (await tagLabelQuery.execute({ id: tagID }));
    push('SearchScreen', searchOf({ id: tagID, label: text, icon: 'tag', query: `tagGuid:${tagID}` }));
  } catch (error) {
    logger.error('Could not get tag label: ', error);
  }
};

/** Splits a stored search for the search screen. If that isn't possible, the whole text is searched. */
async function takeApart(text: string): Promise<{ searchRequest: string; passedFilters: SearchFilter[] }> {
  try {
    const { newLookup, filters } = await getParsedQuery(text);
    if (newLookup || filters.length) return { searchRequest: newLookup, passedFilters: filters };
    const plain = sanitizeQuotes(text);
    return { searchRequest: hasValidAny(plain) ? plain : text, passedFilters: [] };
  } catch (error) {
    logger.error('Could not get parsed query: ', error);
    return { searchRequest: text, passedFilters: [] };
  }
}

/**
 * Parameters that belong to a single note. The pane beside a list keeps its parameters, and the next note must not get
 * these.
 */
const ofOneNote: NoteEditorParams = {
  replaceScreen: undefined,
  targetList: undefined,
  shareKey: undefined,
  isSharedTemplate: undefined,
  formattingBarOwner: undefined,
  hideKeyboardOnOpen: undefined,
  searchRequest: undefined,
  thenDo: undefined,
  noteViewEvent: undefined,
  isExpandDisabled: undefined,
};

type WillUpdate = () => Promise<void> | void;
/** The open editor registers what it must finish before another note replaces its own. */
export const SetOnWillUpdateContext = createContext<(callback: WillUpdate) => void>(() => {});

export function makeAppNavigation(
  navigator: Navigator,
  isCompact: boolean,
  editor: { onWillUpdate?: WillUpdate },
): AppNavigation {
  const { root } = navigator;

  const isDetailOf = (list: string, detail: string): boolean | undefined => {
    const route = findRoute(getNavigationData(navigator.state).currentRoute, list);
    return route?.params?.isSplitMounted ? Boolean(findRoute(route, detail)?.params?.noteID) : undefined;
  };
  const isNoteEditorShowingInDetail = () =>
    isDetailOf('NoteList', 'NoteEditorDetail') ?? isDetailOf('Space', 'SpaceDetail') ?? false;

  const openList = (query: NoteListQuery) => {
    const top = topList(navigator).query;
    if ((top?.containerId ?? null) === query.containerId && (top?.type ?? null) === query.type) return;
    root.push('NoteList', {
      query,
      loadStartedMeasurement: beginMeasurement(MetricName.NoteListLoadStart),
      isBackButtonVisible: true,
    });
  };
  const joining = new Set<string>();
  /** The service may take long. If the user has gone on meanwhile, stay there. */
  const joinNotebook = async (notebookID: string) => {
    if (joining.has(notebookID)) return;
    if (host().network.isInternetReachable === false)
      return showNoConnection(translate(I18NTable.SharedWithMe, 'needInternet'));
    joining.add(notebookID);
    const from = topRoute(navigator)?.key;
    showSpinner(translate(I18NTable.SharedWithMe, 'acceptInvitationLoadingMessage'));
    let isWaiting = true;
    const endWaiting = () => {
      if (isWaiting) hideSpinner();
      isWaiting = false;
    };
    // It would lie over whatever the user goes on to.
    const forget = navigator.subscribe(() => {
      if (topRoute(navigator)?.key !== from) endWaiting();
    });
    try {
      const { success, result } = await notebookAcceptInviteMutation.execute({ notebook: notebookID });
      if (!success) return logger.warn('notebookAcceptInviteMutation unsuccessful');
      // Until it has been downloaded, its list couldn't be shown.
      await logAndDiscardError(downloadMutation.execute(), 'The joined notebook comes later');
      if (topRoute(navigator)?.key === from)
        openList(NoteListQuery.notesInNotebookQuery(result ?? notebookID));
    } catch (error) {
      logger.warn('Could not accept invite in notebook list: ', error);
      showAlert(
        translate(I18NTable.SharedWithMe, 'noAccessAlertTitleNotebook'),
        translate(I18NTable.SharedWithMe, 'noAccessAlertMessageNotebook'),
      );
    } finally {
      joining.delete(notebookID);
      forget();
      endWaiting();
    }
  };

  const showSavedSearchResults = async (id: string, label: string, query?: string) => {
    // If the search field was touched, the screen shows suggestions instead of results.
    const isShown = topParam(navigator, 'performSearch');
    if (isShown && topParam<{ id?: string }>(navigator, 'savedSearch')?.id === id) {
      logger.info('Already navigated to this search');
      return;
    }
    let text = query;
    if (text === undefined)
      try {
        text = await savedSearchQueryQuery.execute({ id });
      } catch (error) {
        logger.error('Could not get saved search query from id: ', error);
        return;
      }
    const found = await takeApart(text);
    root.push('SearchScreen', { ...found, performSearch: true, savedSearch: { id, label, query } });
  };

  // ------------------------------------------------------------------------------------------ notes

  /** Lets the editor save its note before it gets another one. */
  const settle = async () => {
    try {
      await editor.onWillUpdate?.();
    } catch (error) {
      logger.error('Failed to notify onWillUpdateNoteEditor', error);
    }
  };
  const placeOf = async (noteID: string | undefined, params: NoteEditorParams, newNote?: NewNoteParams) => {
    const list = params.targetList;
    if (!noteID) {
      const container = newNote ? newNote.container : list?.container;
      const notebookID = container?.type === 'Notebook' ? container.id : undefined;
      const stackID =
        (container?.type as string) === 'Stack'
          ? container?.id
          : notebookID && (await notebookStackQuery.execute({ id: notebookID }));
      return { notebookID, stackID, tags: newNote?.tags ?? [] };
    }
    // The note is shown beside the list on screen, whichever that is.
    if (list) return { tags: [] };
    // If the note isn't on the device yet, it is fetched together with its notebook. The editor shows any error.
    const note = await notePlaceQuery.execute({ id: noteID }).catch(() => null);
    return {
      notebookID: note?.parent?.id,
      stackID: note?.parent?.stack?.id,
      tags: (note?.tags ?? []).map((tag) => tag.id),
    };
  };

  const showNoteEditor: AppNavigation['showNoteEditor'] = async (noteID, params = {}, newNoteParams) => {
    const measured = newNoteParams ? { isNewNote: true } : { isNewNote: false, noteID };
    const screen: ParamsOf<'NoteList'> & NoteEditorParams = {
      ...ofOneNote,
      noteID,
      newNoteParams,
      ...params,
      loadStartedMeasurement: beginMeasurement(MetricName.NoteEditorLoadStart, undefined, measured),
    };
    for (let above = navigator.state.routes.length - 1; above > 0; above--) root.pop();

    const showIn = async (detail: 'NoteEditorDetail' | 'SpaceDetail') => {
      await settle();
      root.navigate(detail, screen);
    };
    const showFullScreen = async () => {
      await settle();
      if (noteID && isOnTop(navigator, 'NoteEditor', 'noteID', noteID)) return;
      if (params.replaceScreen) root.navigate('NoteEditor', screen);
      else root.push('NoteEditor', screen);
    };
    const showInCurrentDetail = (routeName: string | null) =>
      routeName === 'NoteList'
        ? showIn('NoteEditorDetail')
        : routeName === 'Space'
          ? showIn('SpaceDetail')
          : showFullScreen();

    if (isCompact) return showFullScreen();
    try {
      const { notebookID, stackID, tags } = await placeOf(noteID, params, newNoteParams);
      const { query, routeName } = topList(navigator);
      if (!notebookID) {
        screen.isExpandDisabled = true;
        return await showInCurrentDetail(routeName);
      }
      const holdsNote =
        (routeName === 'NoteList' || routeName === 'Space') &&
        (query === null ||
          query.type === NoteListQueryType.AllNotes ||
          query.type === NoteListQueryType.Trash ||
          [notebookID, stackID, ...tags].includes(query.containerId ?? ''));
      if (holdsNote) return await showInCurrentDetail(routeName);
      screen.query = NoteListQuery.notesInNotebookQuery(notebookID);
      root.push('NoteList', { ...screen, isBackButtonVisible: true });
    } catch (error) {
      logger.error('Error showing the note:', error);
    }
  };

  return {
    isNoteEditorShowing: () =>
      findRoute(getNavigationData(navigator.state).currentRoute, 'NoteEditor') !== undefined ||
      isNoteEditorShowingInDetail(),
    isNoteEditorShowingInDetail,
    showSearchAttachments: () =>
      root.push(
        'SearchScreen',
        searchOf({ label: 'Attachments', icon: 'attachment', query: 'contains:attachment' }),
      ),
    showNoteEditor,
    showThread(threadID, isWriting = false) {
      if (!isCompact) root.navigate('WorkChatThreadDetail', { threadID, isWriting });
      else if (!isOnTop(navigator, 'WorkChatThreadView', 'threadID', threadID))
        root.push('WorkChatThreadView', { threadID });
    },
    showNoteList: openList,
    showNotebook(notebookID, acceptInvite) {
      if (acceptInvite) void joinNotebook(notebookID);
      else openList(NoteListQuery.notesInNotebookQuery(notebookID));
    },
    showSpace(spaceID) {
      if (topParam(navigator, 'id') === spaceID) return;
      const params = { id: spaceID, showTopTitle: false };
      if (isCompact) root.push('Space', params);
      else root.navigate('SpaceDetail', params);
    },
    showSavedSearchResults: (...search) => void navigator.open(() => showSavedSearchResults(...search)),
    showTag: (tagID, label) => void navigator.open(() => showTagImpl(root.push, tagID, label)),
    showSearch: () => root.push('SearchScreen'),
    showWebClipScreen: (url, clipResult) => root.navigate('SnarferStack', { url, clipResult }),
    closeDrawer: () => navigator.drawer.set(false),
  };
}

export function AppNavigationProvider({ children }: { children: ReactNode }) {
  const navigator = useNavigator();
  const { isHorizontalSizeCompact } = useTraitCollection();
  const editor = useRef<{ onWillUpdate?: WillUpdate }>({}).current;
  const setOnWillUpdate = useCallback(
    (callback: WillUpdate) => {
      editor.onWillUpdate = callback;
    },
    [editor],
  );
  const actions = useMemo(
    () => makeAppNavigation(navigator, isHorizontalSizeCompact, editor),
    [navigator, isHorizontalSizeCompact, editor],
  );
  return (
    <SetOnWillUpdateContext.Provider value={setOnWillUpdate}>
      <AppNavigationContext.Provider value={actions}>{children}</AppNavigationContext.Provider>
    </SetOnWillUpdateContext.Provider>
  );
}
