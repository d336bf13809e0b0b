import type { HttpClient } from '../../../protocol/zir';
import type { Plugin } from '../../contracts/plugins';
import { getGoogleAuthCredential } from './credentials';
import { type GoogleDriveResponse, getGoogleDriveFiles, TtlCacheManagerWrapper } from './drive';

export function getGoogleServicesPlugin(http: HttpClient | null): Plugin {
  let cache = new TtlCacheManagerWrapper<GoogleDriveResponse>();
  return {
    name: 'GoogleServices',
    defineQueries: () => ({
      getGoogleAuthCredential: getGoogleAuthCredential(http),
      getGoogleDriveFiles: getGoogleDriveFiles(http, () => cache),
    }),
    // Each account gets a new cache, so no account sees another's data. Late answers go into the old one.
    async defineStorageAccess() {
      cache = new TtlCacheManagerWrapper();
    },
  };
}
