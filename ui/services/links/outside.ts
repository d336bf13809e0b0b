/** Addresses with which another page or app has opened this one. Anybody may have written them. */
import { createLogger } from '../../../core/logger';
import { type TextKey, textsOf } from '../../i18n';
import { showAlert } from '../../kit';
import { isAppLink, isOwnScheme } from './appLinks';
import { routeLink } from './routeLink';

const logger = createLogger('links');
const text = textsOf('Alert');

/** What the address would switch on. */
function questionFor(url: string): TextKey<'Alert'> | null {
  const { hostname, pathname } = new URL(url);
  const name = hostname.toLowerCase();
  if (name === 'open-camera') return 'linkAsksForCamera';
  return name === 'create-note' && pathname === '/audio' ? 'linkAsksForMicrophone' : null;
}

/** Leads somewhere at once, but asks before the microphone or the camera. Never leads out of the app again. */
export async function followOutsideLink(
  url: string,
  actions: Parameters<typeof routeLink>[1],
): Promise<void> {
  if (isAppLink(url)) return routeLink(url, actions, false);
  if (!isOwnScheme(url)) {
    logger.warn('A link from outside leads nowhere in the app:', url);
    return;
  }
  const question = questionFor(url);
  if (!question) return routeLink(url, actions);
  showAlert(text(question), text('linkAsksDescription'), [
    { text: text('alertCancelButtonTitle'), style: 'cancel' },
    { text: text('alertOKButtonTitle'), onPress: () => void routeLink(url, actions) },
  ]);
}
