import type { Plugin } from '../../contracts/plugins';
import { WorkspaceUIPreferencesResolver } from '../../convert/spacePreferences';
import { urlToNativeCache } from '../../service/resources/cacheUrl';
import { AccountLimitsResolver, ShareAllowanceResolver } from './accountLimits';
import { BlobResolver, type UrlMaker } from './blobs';
import { LastUpdatedResolver } from './lastUpdated';
import { AcceptanceResolver, PermissionResolver, ShareCountResolver, UrlResolver } from './people';
import { WorkspacePinnedContentsResolver } from './pinnedContents';
import { ShareUrlResolver } from './shareUrl';
import { SnippetResolver } from './snippet';

/** The computed fields of the core types. */
export const computedFieldsPlugin = (makeUrl: UrlMaker = urlToNativeCache): Plugin => ({
  name: 'ComputedFields',
  defineQueries: () => ({
    ...BlobResolver(makeUrl),
    ...LastUpdatedResolver(),
    ...AcceptanceResolver(),
    ...AccountLimitsResolver(),
    ...ShareAllowanceResolver(),
    ...PermissionResolver(),
    ...ShareCountResolver(),
    ...ShareUrlResolver(),
    ...SnippetResolver(),
    ...UrlResolver(makeUrl),
    ...WorkspacePinnedContentsResolver(),
    ...WorkspaceUIPreferencesResolver(),
  }),
});
