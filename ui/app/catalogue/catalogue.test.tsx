/*
 * Runs the catalogue in a real browser page, from the list of variants to settings and modals.
 * open sets the build type and mounts the screen together with the containers for modals and
 * alerts, and choose picks a variant below its kind. The story code loads lazily, so tests wait
 * for the name of a kind before they choose.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { testHost } from '../../base/testHost';
import { setBuildType } from '../../data';
import { AlertContainer, ModalContainer, ModalPresenterProvider, setHost } from '../../kit';
import { ComponentCatalogue } from './ComponentCatalogue';

beforeEach(() => setHost(testHost().host));
// The build type outlives a test, so it is put back for the next one.
afterEach(() => setBuildType({ buildType: 'AppStore' }));

const open = async (buildType: string) => {
  setBuildType({ buildType });
  return render(
    <ModalPresenterProvider>
      <ComponentCatalogue />
      <ModalContainer />
      <AlertContainer />
    </ModalPresenterProvider>,
  );
};
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
/** The rows of a kind follow its name. */
const choose = async (kind: string, variant: string) => {
  const names = page.getByText(kind, { exact: true }).element();
  // Kinds may share a variant name, so the text alone isn't enough. compareDocumentPosition
  // returns a bit mask, and the FOLLOWING bit is set for elements after the heading; find then
  // takes the first match in document order.
  const row = [...document.querySelectorAll('button, [role=button], [tabindex]')].find(
    (element) =>
      element.textContent === variant &&
      names.compareDocumentPosition(element) & Node.DOCUMENT_POSITION_FOLLOWING,
  );
  (row as HTMLElement).click();
};

test('shows the components to those who build the app only', async () => {
  const { container, unmount } = await open('AppStore');
  expect(container.textContent).toBe('');
  // The first screen must go before the second opens, or both would be in the page.
  await unmount();
  await open('Internal');
  await expect.element(page.getByText('LabeledSwitch', { exact: true })).toBeVisible();
});

test('draws a component with the settings of now', async () => {
  await open('Internal');
  await expect.element(page.getByText('LabeledSwitch', { exact: true })).toBeVisible();
  await choose('LabeledSwitch', 'Single label');
  // The text box belongs to the label setting. Finding the switch under the typed name proves that
  // the value went from the panel back into the story.
  await page.getByRole('textbox').fill('Sync at night');
  await expect.element(page.getByRole('switch', { name: 'Sync at night' })).not.toBeChecked();
});

test('asks before a modal goes', async () => {
  await open('Internal');
  await expect.element(page.getByText('FirstNoteCreation', { exact: true })).toBeVisible();
  await choose('FirstNoteCreation', 'Modal');
  const modal = page.getByText('Create your first note');
  await press('Show modal');
  await press('Blank');
  await press('Start writing');
  // The modal's own button asks to close it, and the stage answers with this question instead of
  // hiding it at once.
  await expect.element(page.getByText('Close modal?')).toBeVisible();
  await press('Cancel');
  await expect.element(modal).toBeVisible();
  await new Promise((resolve) => setTimeout(resolve, 350));
  await press('Start writing');
  await press('Continue');
  await expect.element(modal).not.toBeInTheDocument();
  // Opening it again shows that closing left the stage usable.
  await press('Show modal');
  await expect.element(modal).toBeVisible();
});

// This modal is shown by the presenter and not through a visible property, so no question comes up
// when it closes. The test relies on the last button of the dialog being one that dismisses it.
test('a modal of the app’s presenter closes by itself', async () => {
  await open('Internal');
  await expect.element(page.getByText('ModalPartialScreen2Btn', { exact: true })).toBeVisible();
  await choose('ModalPartialScreen2Btn', 'General');
  await press('Show modal');
  const dialog = page.getByRole('dialog');
  await expect.element(dialog).toBeVisible();
  await dialog.getByRole('button').last().click();
  await expect.element(dialog).not.toBeInTheDocument();
});
