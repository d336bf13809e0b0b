/*
 * Holds the operations on tags: lists in several orders, single aspects of one tag by its id, and
 * the changes to a tag, its notes and its place in the hierarchy. A caller can ask for one aspect,
 * such as the label or the parent, without the others.
 */
import { gql } from '../client';
export const tagsQuery = gql(
  `query ($order: IndexOrderType!) {
  TagList(sorts: { field: label, order: $order }) { list { id type label refsCount } }
}`,
);
/** The most or the least used tag, if there is any. */
export const tagsRefQueryWithPageLimit = gql(
  `query ($order: IndexOrderType!) {
  TagList(sorts: { field: refsCount, order: $order }, pageInfo: { pageSize: 1 }) { list { id label } }
}`,
);
export const tagsCountQuery = gql('{ TagList { count } }');
/**
 * A second name for the same document, not a copy, so comparing the two by identity gives true.
 */
export const tagCountQuery = tagsCountQuery;
export const tagsQueryForPrefix = gql(
  'query ($prefix: String!) { TagList(filters: { field: label, prefix: $prefix }) { list { id label } } }',
);
/**
 * The hierarchy comes as a flat list in which `indentationLevel` tells the depth, so sorting the
 * rows anew would lose which tag stands under which.
 */
export const allTagsWithHierarchyQuery = gql(
  '{ AllTagsWithHierarchy(includeEmptyBusinessTags: true) { id label refsCount indentationLevel isBusiness isShared isPersonal } }',
);
/** The tags that a note may get; takes the note's id. */
export const TagsAllowed = gql('query ($id: String!) { TagsAllowed(id: $id) { list { id label } } }');
export const tagLabelQuery = gql('query ($id: String!) { Tag(id: $id) { label } }');
export const tagRefsCountQuery = gql('query ($id: String!) { Tag(id: $id) { refsCount } }');
export const tagParentQuery = gql('query ($id: String!) { Tag(id: $id) { parent { id type } } }');
export const tagNestedTags = gql('query ($id: String!) { Tag(id: $id) { children { id type } } }');
/**
 * Gives a list within a list, `refs` and the `memberships` of each, so a caller has to go through
 * both levels to find a `recipientType`.
 */
export const tagMemberships = gql(
  'query ($id: String!) { Tag(id: $id) { refs { memberships { recipientType } } } }',
);
export const tagSharedQuery = gql(
  'query ($id: String!) { Tag(id: $id) { refs { id shareCount CommandPolicy { canTag } } } }',
);
/**
 * Starts from the note: `$id` is a note's id here, and the tags come as labels without ids.
 */
export const tagInNotes = gql('query ($id: String!) { Note(id: $id) { tags { label } } }');

/**
 * Only the name is required, so a tag can be created without a note.
 */
export const createTagMutation = gql(
  `mutation ($tagName: String!, $noteID: String, $isForNote: Boolean) {
    tagCreate(name: $tagName, forNote: $noteID, isForNote: $isForNote) { result }
  }`,
);
export const updateTagTitleMutation = gql(
  'mutation ($tagId: String!, $tagName: String!) { tagSetName(tag: $tagId, name: $tagName) { result } }',
);
export const tagDeleteMutation = gql(
  'mutation TagDelete($tagID: String!) { tagDelete(tag: $tagID) { success } }',
);
export const tagNoteMutation = gql(
  'mutation ($tagId: String!, $noteId: String!) { tagAddNote(tag: $tagId, note: $noteId) { result } }',
);
export const tagRemoveNoteMutation = gql(
  'mutation ($tagId: String!, $noteId: String!) { tagRemoveNote(tag: $tagId, note: $noteId) { result } }',
);
export const tagAddParentMutation = gql(
  'mutation ($parent: String!, $child: String!) { tagAddChildTag(parent: $parent, child: $child) { result } }',
);
/**
 * The child's id is enough, since a tag has a single `parent`; `tagAddParentMutation` needs both
 * ids.
 */
export const tagRemoveParentMutation = gql(
  'mutation ($tag: String!) { tagRemoveParent(tag: $tag) { result } }',
);
