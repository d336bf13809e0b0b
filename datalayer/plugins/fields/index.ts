/*
 * Joins the resolver maps of the neighbouring modules into one plugin, under keys such as
 * Note.content. It also decides how addresses are made: the blob and picture resolvers are handed
 * urlToNativeCache here and don't import it themselves.
 */
import type { Plugin } from '../../contracts/plugins';
import { WorkspaceUIPreferencesResolver } from '../../convert/spacePreferences';
import { urlToNativeCache } from '../../service/resources/cacheUrl';
import { AccountLimitsResolver, ShareAllowanceResolver } from './accountLimits';
import { BlobResolver } from './blobs';
import { LastUpdatedResolver } from './lastUpdated';
import { AcceptanceResolver, PermissionResolver, ShareCountResolver, UrlResolver } from './people';
import { WorkspacePinnedContentsResolver } from './pinnedContents';
import { ShareUrlResolver } from './shareUrl';
import { SnippetResolver } from './snippet';

/** The computed fields of the core types. */
export const computedFieldsPlugin = (): Plugin => ({
  name: 'ComputedFields',
  // The maps are spread into one object, so if two of them used the same key, the later one would
  // win without an error.
  defineQueries: () => ({
    ...BlobResolver(urlToNativeCache),
    ...LastUpdatedResolver(),
    ...AcceptanceResolver(),
    ...AccountLimitsResolver(),
    ...ShareAllowanceResolver(),
    ...PermissionResolver(),
    ...ShareCountResolver(),
    ...ShareUrlResolver(),
    ...SnippetResolver(),
    ...UrlResolver(urlToNativeCache),
    ...WorkspacePinnedContentsResolver(),
    ...WorkspaceUIPreferencesResolver(),
  }),
});
