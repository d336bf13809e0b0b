import { AppRegistry } from 'react-native';
import { browserPageHost } from '../host/web';
import { App } from './app/App';
import { startTexts } from './i18n/start';
import { setHost } from './kit';
import './kit/theme/typeface.web';

const host = browserPageHost();
setHost(host);
AppRegistry.registerComponent('Halcyon', () => App);
const rootTag = document.getElementById('root');
void startTexts(host.locale).then(() => {
  if (rootTag) AppRegistry.runApplication('Halcyon', { rootTag });
});
if (import.meta.env.PROD && 'serviceWorker' in navigator) void navigator.serviceWorker.register('/sw.js');
