import type { Lifecycle } from '../types';

/**
 * Lies over a secured app from the moment when it goes to the background: the system's list of open pages shows a picture of
 * each. Whoever knows that the person may see the app takes it away.
 */
export function contentCover(): Lifecycle {
  let isSecured = false;
  // A modal window lies over every other one, and keeps keys and screen readers out of them.
  const cover = document.createElement('dialog');
  cover.oncancel = (event) => event.preventDefault();
  const follow = () => {
    if (!isSecured || !document.hidden || cover.open) return;
    const colour = document.body.style.backgroundColor || 'Canvas';
    cover.style.cssText = `position:fixed;inset:0;width:100%;height:100%;max-width:none;max-height:none;margin:0;padding:0;border:0;outline:0;background:${colour}`;
    document.body.append(cover);
    cover.showModal();
  };
  const dismissObscuredSnapshot = () => {
    cover.close();
    cover.remove();
  };
  return {
    startLifecycle: () => document.addEventListener('visibilitychange', follow),
    setAppSecured(value) {
      isSecured = value;
      if (isSecured) follow();
      else dismissObscuredSnapshot();
    },
    dismissObscuredSnapshot,
  };
}
