/*
 * Draws the web view of the current host, looked up at each render.
 */
import type { WebViewProps } from '../../host/types';
import { host } from './host';

export function WebView(props: WebViewProps) {
  const Native = host().WebView;
  return <Native {...props} />;
}
