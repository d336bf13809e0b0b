import { gql } from '../../../data/client';

export const getGoogleApiCredential = gql(`query GetGoogleAuthCredential($service: String!) {
  getGoogleAuthCredential(service: $service) { accessToken scopeUris oAuthVersion expiresAfter }
}`);
export const getGoogleDriveData = gql(`query GetGoogleDriveFiles($resourceIds: [String!]!) {
  getGoogleDriveFiles(resourceIds: $resourceIds) {
    reason message fileId
    data { id label description modifiedTime mimeType binaryUri viewerUri fileSize thumbnailLink fullFileExtension }
  }
}`);
/** The token soon ends; it opens pages of the service, and never reaches the page that shows the note. */
export const servicePagesQuery = gql(`query ServicePages {
  authRemoteHost { remoteHost }
  ceDataForTemplates: CEDataForTemplates { authToken }
}`);
