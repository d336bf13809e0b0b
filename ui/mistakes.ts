/** What must not compile. Each comment becomes an error itself as soon as the mistake below it is let through. */
import { gql, useSubscription } from './data';
import { I18NTable, type TextKey, textsOf, translate } from './i18n';

const labelQuery = gql('query ($id: String!) { Note(id: $id) { label deleted } }');

export async function documents() {
  // @ts-expect-error There is no such field.
  gql('{ me { emailAddress } }');
  // @ts-expect-error Nor is there at a lower level.
  gql('{ NoteList { list { id parent { ... on Notebook { colour } } } } }');
  // @ts-expect-error The text can't be read while types are checked.
  gql(['{ me {', 'email } }'].join(' '));

  // @ts-expect-error The id is missing.
  await labelQuery.execute();
  // @ts-expect-error It is a text.
  await labelQuery.execute({ id: 1 });
  const more = { id: '', label: '' };
  // @ts-expect-error The label isn't among its variables, and would get lost.
  await labelQuery.execute(more);
  const note = await labelQuery.execute({ id: '' });
  // @ts-expect-error It wasn't asked for.
  note.snippet;
  // @ts-expect-error It is null for a note that isn't in the trash.
  note.deleted.toFixed();
}

export function useSubscriptions() {
  // @ts-expect-error It is absent until it is there.
  useSubscription(labelQuery, { id: '' }).data.label;
  // @ts-expect-error The id is missing.
  useSubscription(labelQuery);
  // @ts-expect-error The variable is called otherwise.
  useSubscription(labelQuery, { note: '' });
}

export function texts() {
  // @ts-expect-error There is no such text.
  translate(I18NTable.Tags, 'tagsCounted');
  // @ts-expect-error It stands in another group.
  textsOf('Tags')('noteTitle');
  // @ts-expect-error A column of keys holds keys alone.
  const columns: TextKey<'Tags'>[] = ['tagsCount', 'Tags'];
  return columns;
}
