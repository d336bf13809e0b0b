/** Sends a photo of a business card to the service that reads it. */
import { GraphQLObjectType } from 'graphql';
import { InternalError, MalformedDataError, MissingParameterError, ServiceError } from '../../core/errors';
import { isRecord } from '../../core/immutable';
import { deployment } from '../../protocol/deployment';
import { decodeEntities, parseAttributes, parseQdml, type QdmlElement, type QdmlNode } from '../../qdml';
import type { Plugin, ResolverEntry } from '../contracts/plugins';
import { retrieveAuthorizedToken, validateDB } from '../engine/surface/requestContext';
import { always, operation, schemaToGraphQLType } from '../engine/surface/types';
import { decodeAuthData } from '../service/auth/authData';
import type { FileSender } from '../service/http';

/** By field, the scanner's name for it and its GraphQL description. */
const KINDS = {
  emails: ['email', 'Business card emails'],
  name: ['name', 'Business card name.'],
  title: ['title', 'Business card title.'],
  company: ['company', 'Business card company.'],
  addresses: ['address', 'Business card adress.'],
  phones: ['phone', 'Business card phone.'],
  urls: ['web', 'Business card web url.'],
  twitter: ['twitter', 'Business card twitter.'],
  skype: ['skype', 'Business card skype.'],
  mobile: ['mobile', 'Business card mobiles.'],
  otherUrls: ['url', 'Business card the rest of urls.'],
} as const;
/**
 * The keys of KINDS are the field names here, in the GraphQL type and in the parsed result, so a
 * new kind needs only one new line there.
 */
export type BusinessCardInfo = Record<keyof typeof KINDS, string[]>;
const BusinessCardInfoType = new GraphQLObjectType({
  name: 'BusinessCardInfo',
  description: 'Scan Business Card Info',
  fields: Object.fromEntries(
    Object.entries(KINDS).map(([field, [, description]]) => [
      field,
      { type: schemaToGraphQLType('string[]'), ...always, description },
    ]),
  ),
});

/**
 * Walks depth first in document order, a parent before its children, so items are found however
 * deeply they are nested.
 */
function* elementsOf(nodes: readonly QdmlNode[]): Generator<QdmlElement> {
  for (const node of nodes)
    if (node.kind === 'element') {
      yield node;
      yield* elementsOf(node.children);
    }
}
/**
 * Joins the text of a whole subtree without separators. Entities are decoded in text nodes only; a
 * CDATA section loses its markers, nine characters in front and three behind, and otherwise stays
 * as written. Other kinds of node count as empty.
 */
const textOf = (nodes: readonly QdmlNode[]): string =>
  nodes
    .map((node) => {
      if (node.kind === 'element') return textOf(node.children);
      if (node.kind === 'cdata') return node.raw.slice('<![CDATA['.length, -']]>'.length);
      return node.kind === 'text' ? decodeEntities(node.raw) : '';
    })
    .join('');

/**
 * Every field of the result is an array, empty if the scanner found nothing for it. Items of a
 * kind that KINDS doesn't list are collected but never copied to the result.
 */
export function parseScanApiResponse(xml: string): BusinessCardInfo {
  const elements = [...elementsOf(parseQdml(xml).children)];
  // Otherwise an answer without any element would pass for a card with nothing on it.
  if (!elements.length) throw new MalformedDataError('failed to parse xml data: no element');
  const found = new Map<string, string[]>();
  for (const { name, attributes, children } of elements) {
    // This is false for other elements and undefined for an item without fldType; the test below
    // skips both.
    const kind = name === 'item' && parseAttributes(attributes).find(([key]) => key === 'fldType')?.[1];
    const text = textOf(children);
    // Trimming only decides whether there is any text; what is kept is untrimmed. Two phone items
    // with 12 and 34 give phones as 12 and 34, in document order.
    if (kind && text.trim()) found.set(kind, [...(found.get(kind) ?? []), text]);
  }
  // Goes from the scanner's names to the field names: what was found as web becomes urls, and what
  // was found as url becomes otherUrls.
  const entries = Object.entries(KINDS).map(([field, [kind]]) => [field, found.get(kind) ?? []]);
  return Object.fromEntries(entries) as BusinessCardInfo;
}
/**
 * Takes the last text that isn't blank from the u elements. If one is nested in another, the inner
 * one comes later and wins. An empty result tells the caller to keep the original error.
 */
export function parseErrorText(xml: string): string {
  const texts = [...elementsOf(parseQdml(xml).children)]
    .filter(({ name }) => name === 'u')
    .map(({ children }) => textOf(children));
  return texts.findLast((text) => text.trim()) ?? '';
}

const scanArgs = { imageUri: 'string', locale: 'string?', imageType: 'string?' } as const;
/**
 * The sender may be null when the plugin is created; only a query then fails.
 */
const processCardImage = (http: FileSender | null): ResolverEntry => ({
  description: "Scan data from business card's image",
  ...operation(BusinessCardInfoType, scanArgs, async (args, context) => {
    validateDB(context, 'Must be authenticated to scan business card');
    if (!http) throw new InternalError('Unable to scan card with no an HttpTransport instance.');
    if (!args.imageUri) throw new MissingParameterError('Missing argument for processCardImage query');
    const personal = decodeAuthData((await retrieveAuthorizedToken(context)) ?? '');
    // An empty type or locale gets the default, too: png gives image/png, while null or an empty
    // text gives image/jpeg. The token in vaultAuth goes before the personal one if there is one.
    const headers = {
      'Content-Type': `image/${args.imageType || 'jpeg'}`,
      'content-language': args.locale || 'en-US',
      auth: (personal.vaultAuth ?? personal).token,
    };
    const request = { url: deployment.cardScanUrl, method: 'POST', headers } as const;
    try {
      return parseScanApiResponse(await http.uploadFile(context.trc, request, args.imageUri));
    } catch (error) {
      // Errors from parsing land here as well. Without a response there is no message, and the
      // error is thrown on unchanged.
      const response = isRecord(error) ? error.response : null;
      const message = isRecord(response) ? parseErrorText(String(response.data ?? '')) : '';
      throw message ? new ServiceError('', '', message) : error;
    }
  }),
});
export const getBusinessCardScanServicesPlugin = (http: FileSender | null): Plugin => ({
  name: 'BusinessCardScanPlugin',
  defineQueries: () => ({ processCardImage: processCardImage(http) }),
});
