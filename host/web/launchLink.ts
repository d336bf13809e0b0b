import type { LaunchLink } from '../types';
import { insideText } from './addresses';

const PARAMETER = 'link';
/** Stored for this window only, so that a link isn't opened a week later. */
const KEY = 'LaunchLink';

/** Reads the link from `/?link=`, and removes it from the address bar, so that a reload doesn't open it again. */
export function launchLink(): LaunchLink {
  const page = new URL(location.href);
  const given = page.searchParams.get(PARAMETER);
  if (given !== null) {
    sessionStorage.setItem(KEY, insideText(given));
    page.searchParams.delete(PARAMETER);
    history.replaceState(history.state, '', page);
  }
  return {
    take() {
      const link = sessionStorage.getItem(KEY);
      sessionStorage.removeItem(KEY);
      return link || null;
    },
  };
}
