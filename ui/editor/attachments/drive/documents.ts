/*
 * Asks for the Drive metadata of several files in one request, with a reason and message per file
 * beside its data.
 */
import { gql } from '../../../data/client';

export const getGoogleDriveData = gql(`query GetGoogleDriveFiles($resourceIds: [String!]!) {
  getGoogleDriveFiles(resourceIds: $resourceIds) {
    reason message fileId
    data { id label description modifiedTime mimeType binaryUri viewerUri fileSize thumbnailLink fullFileExtension }
  }
}`);
