import type { PageHost } from '../types';

/** Lies over a secured app while nobody looks at it: the system's list of open pages shows a picture of each. */
export function contentCover(): PageHost['lifecycle'] {
  let isSecured = false;
  const cover = document.createElement('div');
  const follow = () => {
    if (!isSecured || !document.hidden) return cover.remove();
    cover.style.cssText = `position:fixed;inset:0;z-index:2147483647;background:${document.body.style.backgroundColor || 'Canvas'}`;
    document.body.append(cover);
  };
  return {
    startLifecycle: () => document.addEventListener('visibilitychange', follow),
    setAppSecured(value) {
      isSecured = value;
      follow();
    },
  };
}
