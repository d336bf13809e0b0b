export { getQDSearchPlugin, provideNativeSearchEngine, searchFolderOf } from './plugin';
