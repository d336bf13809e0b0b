/*
 * Offers the 'Login' texts, and a choice of them for the browser session.
 */
import type { BrowserSessionTexts } from '../../host/types';
import { textsOf } from '../i18n';

export const text = textsOf('Login');

/**
 * A function, so that the texts are looked up at each call and not once when the module loads.
 */
export const sessionTexts = (): BrowserSessionTexts => ({
  close: text('ssoCancel'),
  ownWindow: text('ssoOwnWindow'),
  openWindow: text('continueButton'),
});
