import type { LaunchLink } from '../types';
import { insideText } from './addresses';

const PARAMETER = 'link';
/** Of this window alone, so that nothing opens in a week what was meant for now. */
const KEY = 'LaunchLink';

/** `/?link=` and an address. It is taken out of the address bar, or a reload would follow it again. */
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
