/*
 * Holds the requests behind the home screen: setting up the board, reading and changing its
 * widgets and header background, the scratch pad, pins, and the details of notes and notebooks
 * shown there. The board's id comes from one query and goes into those that read the board. The
 * widget ids in the board's answer are what the widget mutations take. For the scratch pad, the
 * hash read with the content goes back with the next write.
 */
import { gql } from '../client';

/** Prepares the home board; a feature is asked for by the version of it that this client knows. */
export const boardBootstrapQuery = gql(
  `mutation boardBootstrap($features: BoardBootstrapFeatureArgs) {
  boardBootstrap(features: $features) { success result }
}`,
);
/**
 * The reset of the layout and the platform are fixed in the text, so a caller chooses only the
 * service level.
 */
export const resetDefaultWidgetsMutation = gql(
  `mutation ($serviceLevel: BoardCreateHome_serviceLevel!) {
  boardCreateHome(serviceLevel: $serviceLevel, resetLayout: true, platform: Mobile) { success }
}`,
);
/** The newest board that this client can show, if there is any. */
export const getHomeBoardIdQuery = gql(
  'query HomeBoards { HomeBoards(pageInfo: { pageSize: 1 }) { list { unindexed { id } } } }',
);
/**
 * No page key is asked for, so `$maxWidgets` has to be large enough for all the widgets that the
 * caller wants to see.
 */
export const getHomeBoardQuery = gql(`query ($id: String!, $maxWidgets: Float!) {
  Board(id: $id) {
    id
    platformWidgets(platform: mobile, pageInfo: { pageSize: $maxWidgets }) {
      count
      list {
        id
        widgetType
        isEnabled
        selectedTab
        contentProvider { id type }
        mobile_sortWeight
        desktop_sortWeight
        unindexed { created mobile { sortWeight } }
      }
    }
  }
}`);
export const getHeaderBackgroundMediaQuery = gql(
  'query ($id: String!) { Board(id: $id) { headerBG { size url } } }',
);
/**
 * The type and the name of the file are fields of the board itself, next to the upload and not
 * inside it.
 */
export const getHeaderBGPreviousUploadQuery = gql(`query ($id: String!) {
  Board(id: $id) {
    id
    headerBGPreviousUpload { size url }
    headerBGPreviousUploadMime
    headerBGPreviousUploadFileName
  }
}`);
/**
 * Takes a list, so one request can change several widgets.
 */
export const boardCustomizeMutation = gql(
  `mutation boardCustomizeMutation($widgetMutations: [WidgetCustomizeInput]) {
  boardCustomize(widgetMutations: $widgetMutations) { success }
}`,
);
export const boardDeletePreviousHeaderBGMutation = gql(
  'mutation boardDeletePreviousHeaderBG($board: String!) { boardDeletePreviousHeaderBG(board: $board) { success } }',
);

/** The scratch pad. */
export const getWidgetContentQuery = gql(
  'query getWidgetContentQuery($id: String!) { Widget(id: $id) { content { content size hash } } }',
);
/**
 * The operation's name differs from the field it calls: `widgetCustomize` gets only `isEnabled`
 * here, no other setting of the widget.
 */
export const widgetSetEnabledMutation = gql(
  `mutation widgetSetEnabled($widget: String!, $isEnabled: Boolean!) {
  widgetCustomize(widget: $widget, isEnabled: $isEnabled) { success }
}`,
);
/**
 * The tab is an enum of the schema, so a value outside it is refused before anything runs.
 */
export const widgetSetSelectedTabMutation = gql(
  `mutation widgetSetSelectedTab($widget: String!, $tabToSelect: WidgetSetSelectedTab_tabToSelect!) {
  widgetSetSelectedTab(widget: $widget, tabToSelect: $tabToSelect) { success }
}`,
);
export const widgetSoftDeleteMutation = gql(
  'mutation widgetDelete($widget: String!) { widgetDelete(widget: $widget) { success } }',
);
/** With the hash of the text on which the new one is based, a text from another device isn't overwritten. */
export const setScratchPadContentMutation = gql(
  `mutation setScratchPadContent($widget: String!, $content: String!, $previousContentHash: String) {
  widgetScratchPadSetContent(widget: $widget, scratchPadContent: $content, previousContentHash: $previousContentHash) { success }
}`,
);
/**
 * Both variables are required: the conflict is named by its id together with a hash.
 */
export const widgetResolveConflictMutation = gql(
  `mutation widgetResolveConflict($conflict: String!, $conflictHash: String!) {
  widgetResolveConflict(conflict: $conflict, conflictHash: $conflictHash) { success }
}`,
);

/** Pins the note to the home board; false when that was refused. */
export const notePinMutation = gql('mutation notePin($note: String!) { notePin(note: $note) { success } }');
export const noteUnpinMutation = gql(
  'mutation noteUnpin($note: String!) { noteUnpin(note: $note) { success } }',
);

/**
 * `shortcut` and `Reminder` are asked for with their inner fields, since GraphQL refuses an object
 * without a selection.
 */
export const homeNoteQuery = gql(`query ($id: String!) {
  Note(id: $id) {
    label
    isUntitled
    created
    updated
    thumbnailUrl
    snippet
    shareCount
    shortcut { id }
    Attributes { Reminder { reminderTime reminderDoneTime reminderOrder } }
  }
}`);
export const homeNotebookQuery = gql(
  'query ($id: String!) { Notebook(id: $id) { label updated childrenCount shortcut { id } shareCount } }',
);
/**
 * Leaves out notes in the trash. The order is by creation, newest first, so with a `$pageSize` of
 * 5 the five latest notes of that source come, and an edit to an older one doesn't bring it in.
 */
export const homeNotesAttributeSourceQuery = gql(`query ($source: String!, $pageSize: Float!) {
  NoteList(
    filters: [{ field: source, match: { string: $source } }, { field: inTrash, match: { boolean: false } }]
    sorts: { field: created, order: DESC }
    pageInfo: { pageSize: $pageSize }
  ) { count list { id label created updated } }
}`);
