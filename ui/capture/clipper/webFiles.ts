/*
 * Holds the queries through which the service reads pages and files for the clipper, and turns one
 * file address into an attachment. A failed download is logged and becomes null, so callers
 * needn't catch anything.
 */
import { uuid } from '../../../core/ids';
import { createLogger } from '../../../core/logger';
import { type AddedFile, filetypeExtension, gql } from '../../data';

const logger = createLogger('clipper');

/** What a page wants to have as a file. */
interface ResourceRequest {
  url: string;
  fileName?: string;
}
export type Download = (request: ResourceRequest) => Promise<AddedFile | null>;

export const webPageQuery = gql(
  'query ($address: String!) { WebPage(address: $address) { address type text } }',
);
export const webPageHeadQuery = gql(
  'query ($address: String!) { WebPageHead(address: $address) { title icon } }',
);
export const webFileQuery = gql('query ($address: String!) { WebFile(address: $address) { path mime } }');

/** A page is clipped without what can't be had. */
export const downloadForClip: Download = async ({ url, fileName }) => {
  try {
    const { path, mime: full } = await webFileQuery.execute({ address: url });
    // Parameters are cut off, so 'image/png; q=1' becomes 'image/png'; a blank type becomes the
    // general binary one.
    const mime = full.split(';')[0]!.trim() || 'application/octet-stream';
    // Each call makes a new placeholder, even for the same address.
    return { path, mime, filename: fileName ?? `Attachment${filetypeExtension(mime)}`, placeholder: uuid() };
  } catch (error) {
    logger.error('Unable to download clip resource:', error);
    return null;
  }
};
