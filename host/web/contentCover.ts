import type { Lifecycle } from '../types';

/**
 * Covers a secured app when it goes to the background, because the system's list of open apps shows a picture of it. The
 * cover stays until it is known that the person may see the app.
 */
export function contentCover(): Lifecycle {
  let isSecured = false;
  // A modal dialog covers all others, and keeps keys and screen readers out of them.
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
