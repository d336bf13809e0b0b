import { gql, gqlFromParts } from '../client';
import type { UserServiceLevel } from '../schemaEnums.generated';
import type { ById, ListResultID, MutationResult } from './shapes';

interface Media {
  size: number;
  url: string | null;
}

/** Prepares the home board; a feature is asked for by the version of it that this client knows. */
export const boardBootstrapQuery = gqlFromParts<
  MutationResult,
  { features?: { calendar?: number; tasks?: number } }
>(
  `mutation boardBootstrap($features: BoardBootstrapFeatureArgs) {
  boardBootstrap(features: $features) { success result }
}`,
);
export const resetDefaultWidgetsMutation = gqlFromParts<boolean, { serviceLevel: UserServiceLevel }>(
  `mutation ($serviceLevel: BoardCreateHome_serviceLevel!) {
  boardCreateHome(serviceLevel: $serviceLevel, resetLayout: true, platform: Mobile) { success }
}`,
);
/** The newest board that this client can show, if there is any. */
export const getHomeBoardIdQuery = gqlFromParts<{ unindexed: ListResultID }[]>(
  'query HomeBoards { HomeBoards(pageInfo: { pageSize: 1 }) { list { unindexed { id } } } }',
);
export interface HomeWidget extends ListResultID {
  widgetType: string;
  isEnabled: boolean;
  selectedTab: string | null;
  contentProvider: { id: string; type: string } | null;
  mobile_sortWeight: string;
  desktop_sortWeight: string;
  /** Fields to be merged into the entry. */
  unindexed: { created: number; mobile: { sortWeight: string } };
}
export const getHomeBoardQuery = gqlFromParts<
  ListResultID & { platformWidgets: { count: number; list: HomeWidget[] } },
  { id: string; maxWidgets: number }
>(`query ($id: String!, $maxWidgets: Float!) {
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
export const getHeaderBackgroundMediaQuery = gqlFromParts<Media, ById>(
  'query ($id: String!) { Board(id: $id) { headerBG { size url } } }',
);
export const getHeaderBGPreviousUploadQuery = gqlFromParts<
  ListResultID & {
    headerBGPreviousUpload: Media;
    headerBGPreviousUploadMime: string | null;
    headerBGPreviousUploadFileName: string | null;
  },
  ById
>(`query ($id: String!) {
  Board(id: $id) {
    id
    headerBGPreviousUpload { size url }
    headerBGPreviousUploadMime
    headerBGPreviousUploadFileName
  }
}`);
export const boardCustomizeMutation = gqlFromParts<
  boolean,
  { widgetMutations: readonly Record<string, unknown>[] }
>(
  `mutation boardCustomizeMutation($widgetMutations: [WidgetCustomizeInput]) {
  boardCustomize(widgetMutations: $widgetMutations) { success }
}`,
);
export const boardDeletePreviousHeaderBGMutation = gqlFromParts<boolean, { board: string }>(
  'mutation boardDeletePreviousHeaderBG($board: String!) { boardDeletePreviousHeaderBG(board: $board) { success } }',
);

export const getWidgetContentQuery = gqlFromParts<{ content: string | null; size: number }, ById>(
  'query getWidgetContentQuery($id: String!) { Widget(id: $id) { content { content size } } }',
);
export const widgetSetEnabledMutation = gqlFromParts<boolean, { widget: string; isEnabled: boolean }>(
  `mutation widgetSetEnabled($widget: String!, $isEnabled: Boolean!) {
  widgetCustomize(widget: $widget, isEnabled: $isEnabled) { success }
}`,
);
export const widgetSetSelectedTabMutation = gqlFromParts<boolean, { widget: string; tabToSelect: string }>(
  `mutation widgetSetSelectedTab($widget: String!, $tabToSelect: WidgetSetSelectedTab_tabToSelect!) {
  widgetSetSelectedTab(widget: $widget, tabToSelect: $tabToSelect) { success }
}`,
);
export const widgetSoftDeleteMutation = gqlFromParts<boolean, { widget: string }>(
  'mutation widgetDelete($widget: String!) { widgetDelete(widget: $widget) { success } }',
);
export const setScratchPadContentMutation = gqlFromParts<boolean, { widget: string; content: string }>(
  `mutation setScratchPadContent($widget: String!, $content: String!) {
  widgetScratchPadSetContent(widget: $widget, scratchPadContent: $content) { success }
}`,
);

/** Pins the note to the home board; false when that was refused. */
export const notePinMutation = gqlFromParts<boolean, { note: string }>(
  'mutation notePin($note: String!) { notePin(note: $note) { success } }',
);
export const noteUnpinMutation = gqlFromParts<boolean, { note: string }>(
  'mutation noteUnpin($note: String!) { noteUnpin(note: $note) { success } }',
);

export const homeNoteQuery = gql(`query ($id: String!) {
  Note(id: $id) {
    label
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
export const homeNotesAttributeSourceQuery = gql(`query ($source: String!, $pageSize: Float!) {
  NoteList(
    filters: [{ field: source, match: { string: $source } }, { field: inTrash, match: { boolean: false } }]
    sorts: { field: created, order: DESC }
    pageInfo: { pageSize: $pageSize }
  ) { count list { id label created updated } }
}`);
