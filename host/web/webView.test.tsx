/*
 * Checks the web view and the browser session against real frames in a real page. Small pages made
 * from blobs share the app's origin and report to their parent by message, while `data:` addresses
 * stand for foreign pages. `window.open` is replaced throughout, so the tests see what would open
 * outside without leaving the page. The session is tried in each of its endings: the awaited
 * address, closing, a separate window and a failed connection.
 */
import { createRoot } from 'react-dom/client';
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent, page as userPage } from 'vitest/browser';
import { HAND_OVER_CHANNEL } from '../../protocol/deployment';
import { PageUnreachableError } from '../types';
import { BackStack } from './backStack';
import { browserSession } from './browserSession';
import { WebView } from './WebView';

/** A page of this origin, as the service's are. */
function page(body: string): string {
  // A blob's address carries the origin of the page that made it, so the tests can look into the
  // frame's document.
  const url = URL.createObjectURL(new Blob([body], { type: 'text/html' }));
  onTestFinished(() => URL.revokeObjectURL(url));
  return url;
}
/**
 * Runs while the frame's page is still being parsed, so the messages come without any click.
 */
const post = (message: unknown) => `<script>parent.postMessage(${JSON.stringify(message)}, '*')</script>`;
const clickLink = async (frame: HTMLIFrameElement, id: string) => {
  // The frame loads in its own time, so the link may not exist yet.
  await expect.poll(() => frame.contentDocument?.getElementById(id)).toBeTruthy();
  frame.contentDocument!.getElementById(id)!.click();
};

test('a web view tells what its page says and where it leads, and shows no foreign page', async () => {
  const heard: unknown[] = [];
  const listeners = {
    onNavigation(url: string) {
      heard.push(url);
      // Otherwise it would take the focus along when it closes.
      if (url.startsWith('quilldex:')) expect(document.activeElement).toBe(document.body);
    },
    onMessage: (text: string) => heard.push({ text }),
    onError: () => heard.push('error'),
  };
  const opened = vi.spyOn(window, 'open').mockReturnValue(null);
  const place = document.body.appendChild(document.createElement('div'));
  const root = createRoot(place);
  onTestFinished(() => {
    opened.mockRestore();
    root.unmount();
    place.remove();
  });
  const frame = () => place.querySelector('iframe')!;

  const links = `<a id="own" href="quilldex://picker/insert?url=a%20b">x</a><a id="far" href="https://example.com/">y</a>`;
  // One page sends both kinds of message: plain data, which is passed on as text, and a
  // `returnedTo`, which counts as navigation.
  const uri = page(`${post('{"a":1}')}${post({ returnedTo: 'quilldex://done/7' })}${links}`);
  root.render(<WebView title="Page" uri={uri} {...listeners} />);
  // Compared as sets, since the order of loading and messages doesn't matter here.
  await expect.poll(() => new Set(heard)).toEqual(new Set([uri, { text: '{"a":1}' }, 'quilldex://done/7']));
  // Empties the same array that the listeners hold. A new one would no longer receive anything.
  heard.length = 0;
  // Another page of the app isn't heard, nor an address that only a page of the app could open.
  postMessage('from elsewhere', '*');
  await clickLink(frame(), 'far');
  // Puts the focus into the frame, so the check in `onNavigation` shows that it was given up
  // before the listener was called.
  frame().focus();
  await clickLink(frame(), 'own');
  expect(opened).toHaveBeenCalledExactlyOnceWith('https://example.com/', '_blank', 'noopener,noreferrer');
  expect(heard).toEqual(['quilldex://picker/insert?url=a%20b']);
  // Neither link has led the frame itself away from its page.
  expect(frame().contentDocument!.URL).toBe(uri);

  // A given text is shown without running anything, and its links work all the same.
  root.render(<WebView title="Text" html={post('no') + links} {...listeners} />);
  // Waits for the new text, because the frame of the page before could still be found until then.
  await expect.poll(() => frame().srcdoc).toContain('own');
  await clickLink(frame(), 'own');
  // The second entry comes from the link in the text. The script beside it would have added "no".
  expect(heard).toEqual(['quilldex://picker/insert?url=a%20b', 'quilldex://picker/insert?url=a%20b']);

  // A `data:` page has an origin of its own, so the view reports an error instead of showing it.
  root.render(<WebView title="Foreign" uri="data:text/html,foreign" {...listeners} />);
  await expect.poll(() => heard.at(-1)).toBe('error');
});

test('a browser session ends at its address, also in a window of its own, or when somebody closes it', async () => {
  const session = browserSession(new BackStack());
  const texts = { close: 'Cancel', ownWindow: 'In a window', openWindow: 'Continue' };
  const open = (body: string) => session.open(page(body), 'quilldex://in/', { texts });
  // An address that doesn't begin with the awaited one must not end the session. It is sent first
  // each time, so ending too early would show.
  const wrong = post({ returnedTo: 'quilldex://elsewhere/' });
  expect(await open(`${wrong}${post({ returnedTo: 'quilldex://in/?code=1' })}`)).toEqual({
    type: 'success',
    url: 'quilldex://in/?code=1',
  });

  // This page never returns to the right address, so only the Escape key can end the session.
  const closed = open(wrong);
  await userEvent.keyboard('{Escape}');
  expect(await closed).toEqual({ type: 'cancel' });
  expect(document.querySelector('dialog')).toBeNull();

  const opened = vi.spyOn(window, 'open').mockReturnValue(null);
  // Any answer is enough for the foreign page to count as reachable, and the test needs no
  // network.
  const fetching = vi.spyOn(globalThis, 'fetch').mockResolvedValue(new Response());
  onTestFinished(() => {
    opened.mockRestore();
    fetching.mockRestore();
  });
  const foreign = 'data:text/html,foreign';
  // A foreign page can't be shown inside the dialog, so the session waits for a press on the
  // button that opens a window.
  const outside = session.open(foreign, 'quilldex://in/', { texts });
  await userEvent.click(userPage.getByRole('button', { name: 'Continue' }));
  expect(opened).toHaveBeenCalledExactlyOnceWith(foreign, '_blank', 'noopener,noreferrer');
  // A window opened with `noopener` has no link back to this page, so its result comes over a
  // channel that pages of one origin share.
  const windowOfService = new BroadcastChannel(HAND_OVER_CHANNEL);
  for (const returnedTo of ['quilldex://elsewhere/', 'quilldex://in/?code=2'])
    windowOfService.postMessage({ returnedTo });
  expect(await outside).toEqual({ type: 'success', url: 'quilldex://in/?code=2' });
  windowOfService.close();

  // With no connection the session rejects rather than reporting a cancel, and it leaves no dialog
  // behind.
  fetching.mockRejectedValue(new TypeError('Failed to fetch'));
  await expect(session.open(foreign, 'quilldex://in/', { texts })).rejects.toThrow(PageUnreachableError);
  expect(document.querySelector('dialog')).toBeNull();
});
