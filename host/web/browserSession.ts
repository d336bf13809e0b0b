/*
 * Shows a web page in a modal dialog and settles one promise with how the visit ended: success
 * once an address begins with the redirect address, cancel when the user leaves, or a rejection
 * when the page can't be reached. Both followers report addresses to the same check, so the
 * redirect counts in a window as well as in the frame. Each of these endings goes through close,
 * which takes back what open has registered.
 */
import { type Back, type BrowserSession, type BrowserSessionResult, PageUnreachableError } from '../types';
import { resolveAddress } from './addresses';
import { followPage, followWindows, foreignPageAt, privateFrame } from './followPage';

const LOOK =
  'position:fixed;inset:0;width:100%;height:100%;max-width:none;max-height:none;margin:0;padding:0;border:0;flex-direction:column;background:light-dark(#fff,#1a1a1a);color:light-dark(#262626,#f2f2f2);font:1rem/1.3 "Source Sans Pro",system-ui,sans-serif';
const BUTTON =
  'align-self:flex-start;min-height:56px;padding:0 16px;border:0;background:none;color:light-dark(#0e7c4a,#34b27b);font:inherit;font-size:1.125rem';

/** The pages are shown in a dialog above everything else. */
export const browserSession = (back: Back): BrowserSession => ({
  open: (url, redirectUrl, { isPrivate, texts }) =>
    new Promise<BrowserSessionResult>((resolve, reject) => {
      const dialog = document.createElement('dialog');
      dialog.style.cssText = `${LOOK};display:flex`;
      const closeButton = document.createElement('button');
      closeButton.textContent = texts.close;
      closeButton.style.cssText = BUTTON;
      const frame = document.createElement('iframe');
      frame.title = new URL(url).host;
      dialog.ariaLabel = frame.title;
      frame.style.cssText = 'flex:1;border:0';
      if (isPrivate)
        for (const [name, value] of Object.entries(privateFrame)) frame.setAttribute(name, value);
      // A frame loads only once it is in the document, so the attributes above and the followers
      // below are in place before the page starts.
      frame.src = resolveAddress(url);

      const close = () => {
        leave();
        unfollow();
        unfollowWindows();
        // Only this sends a close event, which the code for the focus waits for.
        dialog.close();
        // The inline display:flex would keep even a closed dialog visible, so it has to leave the
        // document too.
        dialog.remove();
      };
      const end = (result: BrowserSessionResult) => {
        close();
        resolve(result);
      };
      const cancel = () => end({ type: 'cancel' });
      const onNavigation = (address: string) => {
        if (address.startsWith(redirectUrl)) end({ type: 'success', url: address });
      };
      const onError = async () => {
        const openWindow = await foreignPageAt(frame.src);
        // The user may have closed it meanwhile.
        if (!dialog.isConnected) return;
        if (!openWindow) {
          close();
          return reject(new PageUnreachableError('The page can’t be reached'));
        }
        const [text, button] = [document.createElement('p'), document.createElement('button')];
        text.textContent = texts.ownWindow;
        text.style.cssText = 'margin:16px;font:inherit';
        button.textContent = texts.openWindow;
        button.style.cssText = BUTTON;
        button.onclick = openWindow;
        // The dialog and followWindows stay active, so the promise is still pending: the redirect
        // in the opened window resolves it, or the user cancels.
        frame.replaceWith(text, button);
      };
      const unfollow = followPage(frame, () => ({ onNavigation, onError }));
      const unfollowWindows = followWindows(() => ({ onNavigation }));
      const leave = back.addHandler(() => {
        cancel();
        return true;
      });
      closeButton.onclick = cancel;
      dialog.oncancel = cancel;
      dialog.append(closeButton, frame);
      document.body.append(dialog);
      dialog.showModal();
    }),
});
