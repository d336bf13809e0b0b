import { gql } from '../client';
import type { IndexOrderType, MembershipRecipientType } from '../schemaEnums.generated';
import type { ById, LabeledListResult, ListResult, ListResultWithLabel } from './shapes';

type Ordered = { order: IndexOrderType };

export const tagsQuery = gql<(LabeledListResult & { refsCount: number })[], Ordered>(
  `query ($order: IndexOrderType!) {
  TagList(sorts: { field: label, order: $order }) { list { id type label refsCount } }
}`,
);
/** The most or the least used tag, if there is any. */
export const tagsRefQueryWithPageLimit = gql<ListResultWithLabel[], Ordered>(
  `query ($order: IndexOrderType!) {
  TagList(sorts: { field: refsCount, order: $order }, pageInfo: { pageSize: 1 }) { list { id label } }
}`,
);
export const tagsCountQuery = gql<number>('{ TagList { count } }');
export const tagCountQuery = tagsCountQuery;
export const tagsQueryForPrefix = gql<ListResultWithLabel[], { prefix: string }>(
  'query ($prefix: String!) { TagList(filters: { field: label, prefix: $prefix }) { list { id label } } }',
);
export interface TagHierarchyEntry extends ListResultWithLabel {
  refsCount: number;
  indentationLevel: number;
  isBusiness: boolean;
  isShared: boolean;
  isPersonal: boolean;
}
export const allTagsWithHierarchyQuery = gql<TagHierarchyEntry[]>(
  '{ AllTagsWithHierarchy { id label refsCount indentationLevel isBusiness isShared isPersonal } }',
);
/** The tags that a note may get; takes the note's id. */
export const TagsAllowed = gql<ListResultWithLabel[], ById>(
  'query ($id: String!) { TagsAllowed(id: $id) { list { id label } } }',
);
export const tagLabelQuery = gql<string, ById>('query ($id: String!) { Tag(id: $id) { label } }');
export const tagRefsCountQuery = gql<number, ById>('query ($id: String!) { Tag(id: $id) { refsCount } }');
export const tagParentQuery = gql<ListResult | null, ById>(
  'query ($id: String!) { Tag(id: $id) { parent { id type } } }',
);
export const tagNestedTags = gql<ListResult[], ById>(
  'query ($id: String!) { Tag(id: $id) { children { id type } } }',
);
export const tagMemberships = gql<{ memberships: { recipientType: MembershipRecipientType }[] }[], ById>(
  'query ($id: String!) { Tag(id: $id) { refs { memberships { recipientType } } } }',
);
export const tagSharedQuery = gql<{ shareCount: number; CommandPolicy: { canDelete: boolean } }[], ById>(
  'query ($id: String!) { Tag(id: $id) { refs { shareCount CommandPolicy { canDelete: canExpunge } } } }',
);
export const tagInNotes = gql<{ label: string }[], ById>(
  'query ($id: String!) { Note(id: $id) { tags { label } } }',
);

export const createTagMutation = gql<string, { tagName: string }>(
  'mutation ($tagName: String!) { tagCreate(name: $tagName) { result } }',
);
export const updateTagTitleMutation = gql<string, { tagId: string; tagName: string }>(
  'mutation ($tagId: String!, $tagName: String!) { tagSetName(tag: $tagId, name: $tagName) { result } }',
);
export const tagDeleteMutation = gql<boolean, { tagID: string }>(
  'mutation TagDelete($tagID: String!) { tagDelete(tag: $tagID) { success } }',
);
type TagAndNote = { tagId: string; noteId: string };
export const tagNoteMutation = gql<string, TagAndNote>(
  'mutation ($tagId: String!, $noteId: String!) { tagAddNote(tag: $tagId, note: $noteId) { result } }',
);
export const tagRemoveNoteMutation = gql<string, TagAndNote>(
  'mutation ($tagId: String!, $noteId: String!) { tagRemoveNote(tag: $tagId, note: $noteId) { result } }',
);
export const tagAddParentMutation = gql<string, { parent: string; child: string }>(
  'mutation ($parent: String!, $child: String!) { tagAddChildTag(parent: $parent, child: $child) { result } }',
);
export const tagRemoveParentMutation = gql<string, { tag: string }>(
  'mutation ($tag: String!) { tagRemoveParent(tag: $tag) { result } }',
);
