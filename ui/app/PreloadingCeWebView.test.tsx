/*
 * Renders the preloader in a real browser and expects one hidden iframe and one report of `false`,
 * then switches the preference off and expects the frame to go without a second report.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { GlobalPreferenceKeys, GlobalPreferencesContext, UserPreferences } from '../data';
import { wait } from '../kit/testScreen';
import { PreloadingCeWebView } from './PreloadingCeWebView';

test('the editor’s page is loaded once where nobody sees it, unless the device’s setting forbids it', async () => {
  const globalPrefs = new UserPreferences();
  const loaded: boolean[] = [];
  const tree = () => (
    <GlobalPreferencesContext.Provider value={{ globalPrefs }}>
      <PreloadingCeWebView onPreloaded={(fromThePool) => loaded.push(fromThePool)} />
    </GlobalPreferencesContext.Provider>
  );
  const { rerender } = await render(tree());
  await expect.poll(() => document.querySelector('iframe[aria-hidden]')).not.toBeNull();
  await expect.poll(() => loaded).toEqual([false]);
  expect(document.querySelectorAll('iframe')).toHaveLength(1);

  // The preferences object is changed in place, so it is the rerender with a new context value
  // that makes the component read it again.
  globalPrefs.setValue(false, GlobalPreferenceKeys.NoteEditorPreloadEnabled);
  await rerender(tree());
  await wait(500);
  expect(loaded).toEqual([false]);
  expect(document.querySelector('iframe')).toBeNull();
});
