import { gql } from '../../data';

/** What the service reads from the picture of a business card. */
export const processCardImageQuery = gql(`query ($imageUri: String!, $locale: String!, $imageType: String!) {
  processCardImage(imageUri: $imageUri, locale: $locale, imageType: $imageType) {
    company name emails title addresses phones urls twitter mobile otherUrls
  }
}`);
