/*
 * Shows six pickers in turn over data that fail at every query, and expects each to say that its
 * list can't be shown instead of looking empty.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { gql } from '../../data';
import { testDataLayer } from '../../data/testDataLayer';
import { TemplateGallery } from '../../editor/templates/TemplateGallery';
import { show } from '../../kit/testScreen';
import { NotebookAndSpaceSelection } from '../organize/notebooks/NotebookAndSpaceSelection';
import { TagMove } from '../organize/tags/move/TagMove';
import { TagSelection } from '../organize/tags/picker/TagSelection';
import { SelectLocation } from './SelectLocation';
import { SelectUser } from './SelectUser';

// In a file of its own: an answer that was good stays for a moment with whoever asks next.
test.each([
  ['a place', SelectLocation],
  ['a person', SelectUser],
  ['a notebook', () => <NotebookAndSpaceSelection onPressRow={() => {}} />],
  ['tags', TagSelection],
  ['a parent of a tag', TagMove],
  ['a template of one’s own', TemplateGallery],
])('%s can’t be chosen from what can’t be read, and the screen says so', async (_, Content) => {
  // Throws when a resolver is called, not when it is looked up, so the failure arises while a
  // query is being answered.
  const damaged = () => {
    throw new Error('damaged');
  };
  // The proxy gives this resolver for any name, so the test needn't know which queries a picker
  // makes.
  testDataLayer(new Proxy({}, { get: () => damaged }));
  const userProfilesQuery = gql('{ MembershipList { list { id } } }');
  // One set of params serves all six.
  await show(<Content />, { params: { userProfilesQuery, noteID: 'n', tagID: 't', onSubmit() {} } });
  await expect.element(page.getByText('This list can’t be shown')).toBeVisible();
});
