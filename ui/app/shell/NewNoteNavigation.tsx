/*
 * Opens the editor, camera, file picker, recorder, task, reminder and template screens for a new
 * note, and works out where that note goes. The current route yields a candidate, its permissions
 * are watched, and the outcome waits in the `place` ref. `getContainerAndTags` takes it from
 * there, or asks the data layer when nothing is known yet, and adds the screen's tags. The result
 * goes to `showNoteEditor` or into the parameters of another route. Most actions run inside
 * `navigator.open`.
 */
import { createContext, type ReactNode, useContext, useEffect, useMemo, useRef } from 'react';
import { logAndDiscardError, logger } from '../../../core/logger';
import { linesOf } from '../../../qdml';
import { leaveForDeviceScreen } from '../../base/deviceScreen';
import type { Route } from '../../base/tree';
import {
  beginMeasurement,
  defaultNotebookIDQuery,
  endMeasurement,
  gql,
  type Measurement,
  MetricName,
  type NoteListQuery,
  NoteListQueryType,
  notebookPermissionsQuery,
  spacePermissionsQuery,
  useSubscription,
} from '../../data';
import { type AddedNote, latestAddition } from '../../data/additions';
import { I18NTable, translate } from '../../i18n';
import { expectTyping, host, type RouteParams } from '../../kit';
import type { SearchFilter } from '../../notes/search/grammar/index';
import { useNavigationState, useNavigator } from '../navigation/controller';
import {
  AppNavigationContext,
  type NewNoteParams,
  type NoteEditorParams,
  type NotePlace,
} from './AppNavigation';
import { getNavigationData, paramsOf } from './appTree';
import { useOwner } from './LoggedInContext';

export const CameraCaptureMode = {
  Auto: 'cameraCaptureModeAuto',
  Photo: 'cameraCaptureModePhoto',
  Document: 'cameraCaptureModeDocument',
  BusinessCard: 'cameraCaptureModeBusinessCard',
  PostItNote: 'cameraCaptureModePostItNote',
} as const;
export type CameraCaptureMode = (typeof CameraCaptureMode)[keyof typeof CameraCaptureMode];

/** What a new note begins with. The last five are actions, and bring no content. */
export const NoteCreationAttachmentType = {
  Image: 'Image',
  Attachment: 'Attachment',
  NewHTMLContent: 'NewHTMLContent',
  NewAudioRecording: 'NewAudioRecording',
  NewClipboardAttachment: 'NewClipboardAttachment',
  NewCameraAttachment: 'NewCameraAttachment',
  NewPhotoAttachment: 'NewPhotoAttachment',
  NewLastPhotoAttachment: 'NewLastPhotoAttachment',
} as const;
export type NoteCreationAttachmentType =
  (typeof NoteCreationAttachmentType)[keyof typeof NoteCreationAttachmentType];

/** What the camera's screen hands back; nothing when the user has left it. */
interface CapturedPages {
  toAttachments(): unknown[];
}

/** The place of a new note, if the current screen doesn't decide that. */
export interface GivenPlace {
  container?: NotePlace['container'];
  createdFromWidget?: boolean;
}
/**
 * Tags can't be passed in; they are taken from the screen.
 */
type NewNoteOptions = Omit<NewNoteParams, 'tags'> &
  Pick<NoteEditorParams, 'noteViewEvent' | 'hideKeyboardOnOpen' | 'formattingBarOwner'>;
export interface NewNoteNavigation {
  /** Finds the notebook and the tag for a note that is created on the current screen. */
  getContainerAndTags(parent?: Measurement): Promise<NotePlace>;
  showNewNoteEditor(options?: NewNoteOptions): Promise<void>;
  showCameraForNewNote(mode: CameraCaptureMode): void;
  showDocumentPickerForNewNote(): Promise<void>;
  showRecorderForNewNote(place?: GivenPlace): Promise<void>;
  showTaskEditor(): Promise<void>;
  showAddReminder(place?: GivenPlace): void;
  showTemplateGallery(): Promise<void>;
}
export const AppNavigationNewNoteEditorContext = createContext<NewNoteNavigation>({
  getContainerAndTags: async () => ({ container: { id: '', type: 'Notebook' } }),
  showNewNoteEditor: async () => {},
  showCameraForNewNote() {},
  showDocumentPickerForNewNote: async () => {},
  showRecorderForNewNote: async () => {},
  showTaskEditor: async () => {},
  showAddReminder() {},
  showTemplateGallery: async () => {},
});

type Container = NotePlace['container'];
/** The notebook or space on screen. */
function candidateOf(route: Route | undefined): Container | null {
  const { query, id } = paramsOf(route) as { query?: NoteListQuery; id?: string };
  // A space is known by its own `id` parameter, any other screen by the list it shows. A route
  // with neither gives null, which leads to the default notebook.
  if (route?.name === 'Space') return id ? { id, type: 'Workspace' } : null;
  return (query?.containerForNewNotes as Container | null | undefined) ?? null;
}
/**
 * Finds the tags that a note made on this screen should get. A search without words counts by its
 * filters: one with the id `t1` and the query `tagGuid:t1` beside `contains:attachment` gives
 * `['t1']`. Otherwise only the list of a tag counts. No tags give undefined, not an empty list.
 */
const tagsOf = (route: Route | undefined): string[] | undefined => {
  const { query, searchRequest, passedFilters } = paramsOf(route) as {
    query?: NoteListQuery;
    searchRequest?: string;
    passedFilters?: readonly SearchFilter[];
  };
  if (route?.name === 'SearchScreen' && !searchRequest) {
    const tags = (passedFilters ?? []).flatMap((filter) =>
      filter.id && filter.query.startsWith('tagGuid:') ? [filter.id] : [],
    );
    return tags.length ? tags : undefined;
  }
  return query?.type === NoteListQueryType.Tag && query.containerId ? [query.containerId] : undefined;
};
const tagAccountsQuery = gql('query ($id: String!) { Tag(id: $id) { syncContexts } }');
const notebookAccountsQuery = gql('query ($id: String!) { Notebook(id: $id) { syncContexts } }');
/** A note can only have tags of its own account, so one of the business doesn't fit into the user's own notebook. */
async function isFitting(tag: string, notebook: string): Promise<boolean> {
  // One account in common is enough. If either query fails, so does the whole check, and the
  // caller decides what that means.
  const [ofTag, ofNotebook] = await Promise.all([
    tagAccountsQuery.execute({ id: tag }),
    notebookAccountsQuery.execute({ id: notebook }),
  ]);
  return ofTag.some((account) => ofNotebook.includes(account));
}
const permissionsOf = (type: Container['type']) =>
  type === 'Workspace' ? spacePermissionsQuery : notebookPermissionsQuery;

/** The candidate when the user may create notes there, else the default notebook. */
async function resolveContainer(candidate: Container | null): Promise<Container> {
  if (candidate) {
    const permissions = await permissionsOf(candidate.type).execute({ id: candidate.id });
    // Missing permissions count as a refusal, so an unknown notebook or space also leads to the
    // default one.
    if (permissions?.canCreateNote) return candidate;
  }
  const id = await defaultNotebookIDQuery.execute();
  if (!id) throw new Error('The account has no default notebook yet');
  return { id, type: 'Notebook' };
}

/** A busy phone takes seconds to open the editor, which then keeps what was typed. If the app ends before, it becomes a note. */
function typingKeeper(owner: number | undefined, place: Pick<AddedNote, 'container' | 'tags'>) {
  const { keep, forget } = latestAddition(owner);
  // Only what this keeper has stored itself is forgotten. Typing `a` keeps a note, deleting it
  // forgets that note, and another empty text does nothing.
  let isKept = false;
  return (letters: string) => {
    const untitledNoteLabel = translate(I18NTable.NoteEditor, 'untitledNoteLabel');
    if (letters) void keep(() => ({ note: { untitledNoteLabel, ...place }, markup: linesOf(letters) }));
    else if (isKept) void forget();
    isKept = letters !== '';
  };
}

export function AppNavigationNewNoteEditorProvider({ children }: { children: ReactNode }) {
  const navigator = useNavigator();
  const owner = useOwner();
  const { showNoteEditor } = useContext(AppNavigationContext);
  const route = useNavigationState((tree) => getNavigationData(tree).currentRoute);
  const { data: defaultNotebook } = useSubscription(defaultNotebookIDQuery);
  const candidate = candidateOf(route);
  // A hook can't be left out of a render, so without a candidate the query is skipped instead; the
  // substitute type and id are then not used.
  const { data: permissions } = useSubscription(
    permissionsOf(candidate?.type ?? 'Notebook'),
    { id: candidate?.id ?? '' },
    { skip: !candidate },
  );
  /** Determined before the button is pressed, so that the editor opens at once. */
  const place = useRef<Container | null>(null);
  const id = candidate?.id;
  const type = candidate?.type;
  // There are three outcomes. A candidate that allows new notes is taken. Without a candidate, or
  // once its permissions are there and refuse, the default notebook is taken. While the answer is
  // still on its way the place is null, so a note isn't sent to the default notebook too early.
  useEffect(() => {
    if (id && type && permissions?.canCreateNote) place.current = { id, type };
    else if (defaultNotebook && (!id || permissions))
      place.current = { id: defaultNotebook, type: 'Notebook' };
    else place.current = null;
  }, [id, type, permissions, defaultNotebook]);

  // The route and the place aren't dependencies: both are read at the moment of the call, through
  // the navigator and the ref. The value thus stays the same while the user moves about, and its
  // consumers aren't redrawn.
  const value = useMemo<NewNoteNavigation>(() => {
    const current = () => getNavigationData(navigator.state).currentRoute;
    const getContainerAndTags = async (parent?: Measurement): Promise<NotePlace> => {
      const finding = beginMeasurement(MetricName.NoteEditorGetContainer, parent);
      let container = place.current;
      // Pressed before the subscriptions have answered, so the same decision is made here by
      // asking once.
      if (!container)
        try {
          container = await resolveContainer(candidateOf(current()));
        } catch (error) {
          logger.error('Could not determine new note container:', error);
          // When the candidate can't be checked, the default notebook is tried alone. If that
          // fails too, the error goes to the caller.
          container = await resolveContainer(null);
        }
      endMeasurement(finding);
      const findingTags = beginMeasurement(MetricName.NoteEditorGetTags, parent);
      const tags: string[] = [];
      // The editor doesn't show a tag that is gone.
      for (const tag of tagsOf(current()) ?? [])
        if (await isFitting(tag, container.id).catch(() => true)) tags.push(tag);
      endMeasurement(findingTags);
      // Without tags the spread gets 0, which adds nothing, so the key is missing altogether.
      return { container, ...(tags.length && { tags }) };
    };

    // Given parameters come last, so a container passed by the caller replaces the one found on
    // the screen.
    const openRoute = (name: 'TaskEditor' | 'ReminderStack', params?: RouteParams) =>
      navigator.open(async () =>
        navigator.root.navigate(name, { ...(await getContainerAndTags()), ...params }),
      );
    // Separates the options meant for the editor from the note's content, because `showNoteEditor`
    // takes them as two arguments. The undefined id is what begins a new note.
    const open = async ({
      noteViewEvent,
      hideKeyboardOnOpen,
      formattingBarOwner,
      ...content
    }: NewNoteOptions) =>
      showNoteEditor(
        undefined,
        { noteViewEvent, hideKeyboardOnOpen, formattingBarOwner },
        { ...(await getContainerAndTags()), ...content },
      );
    const showNewNoteEditor = (options: NewNoteOptions = {}) =>
      navigator.open(() => {
        const container = (options.container ?? place.current)?.id;
        // Comes before `open`, which may have to wait for the container and tags: letters typed in
        // that time are already caught. With the keyboard hidden, no typing is expected.
        if (!options.hideKeyboardOnOpen)
          expectTyping(typingKeeper(owner, { container, tags: tagsOf(current()) }));
        return open(options);
      });
    /** Unlike a second tap, photos and files that the user has chosen are never ignored. */
    const beginWith = async (attachmentType: NoteCreationAttachmentType, attachment: readonly unknown[]) => {
      // Leaving the picker without a choice gives an empty list, and then no note is opened.
      if (attachment.length) await open({ initialAttachment: { attachment, attachmentType } });
    };
    // Called by the camera's screen with an error, with pages, or with neither when the user has
    // left. The camera doesn't wait for the note, so a failure to open it is logged here.
    const takePages = (error: unknown, pages?: CapturedPages | null) => {
      if (error) logger.error('The camera has failed', error);
      else if (pages)
        void logAndDiscardError(
          beginWith(NoteCreationAttachmentType.Image, pages.toAttachments()),
          'Could not open a note for the pictures',
        );
    };

    return {
      getContainerAndTags,
      showNewNoteEditor,
      showCameraForNewNote: (cameraMode) =>
        void logAndDiscardError(
          navigator.open(async () => navigator.root.navigate('Camera', { cameraMode, callback: takePages })),
          'Could not open the camera',
        ),
      async showDocumentPickerForNewNote() {
        // Has to come before the picker is awaited, as that lasts until the user has chosen.
        leaveForDeviceScreen();
        await beginWith(NoteCreationAttachmentType.Attachment, await host().pickDocuments());
      },
      showRecorderForNewNote: (place) =>
        showNewNoteEditor({
          ...place,
          initialAttachment: { attachmentType: NoteCreationAttachmentType.NewAudioRecording },
        }),
      showTaskEditor: () => openRoute('TaskEditor'),
      showAddReminder: (place) =>
        void logAndDiscardError(openRoute('ReminderStack', { ...place }), 'Could not open the reminder'),
      showTemplateGallery: () =>
        navigator.open(async () => {
          // Found before the gallery opens. Afterwards the gallery would be the current route, and
          // the notebook and tags of the screen beneath could no longer be read from it.
          const place = await getContainerAndTags();
          navigator.root.navigate('TemplateStack', {
            didChooseTemplate: ({ id }) => void showNoteEditor(undefined, {}, { ...place, templateGuid: id }),
          });
        }),
    };
  }, [navigator, showNoteEditor, owner]);
  return (
    <AppNavigationNewNoteEditorContext.Provider value={value}>
      {children}
    </AppNavigationNewNoteEditorContext.Provider>
  );
}
