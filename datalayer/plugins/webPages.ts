/** Foreign pages and their pictures, which only the service can fetch: browsers don't let the app read them. */
import { InternalError, MalformedDataError, ServiceError } from '../../core/errors';
import { uuid } from '../../core/ids';
import { safeParse } from '../../core/json';
import type { Files } from '../../host/types';
import { deployment } from '../../protocol/deployment';
import type { HttpClient } from '../../protocol/zir';
import type { Plugin, ResolverContext } from '../contracts/plugins';
import { retrieveAuthorizedToken, validateDB } from '../engine/surface/requestContext';
import { always, operation, schemaToGraphQLType } from '../engine/surface/types';
import { authHeadersFromAuthData, decodeAuthData } from '../service/auth/authData';
import { withoutTokenSuffix } from '../service/auth/serviceToken';

/**
 * The service's answer is passed on unchanged for this type and the next, so their field names
 * have to match those in its JSON.
 */
const WebPageType = schemaToGraphQLType(
  { address: 'string', type: 'string', text: 'string' },
  'WebPage',
  false,
);
const WebPageHeadType = schemaToGraphQLType({ title: 'string', icon: 'string' }, 'WebPageHead', false);
const WebFileType = schemaToGraphQLType({ path: 'string', mime: 'string' }, 'WebFile', false);

/**
 * What both sources of a picture deliver: its MIME type and its bytes in base64.
 */
interface WebFile {
  type: string;
  data: string;
}

/** A page may contain a picture in place of its address. Drawings may hold scripts. */
function fileWithin(address: string): WebFile | null {
  // 'data:image/png;base64,QUJD' gives 'image/png' and 'QUJD'. A web address, or a type whose
  // second half begins with "svg", doesn't match; the empty list then leaves both undefined, and
  // the result is null.
  const [, type, data] = /^data:(image\/(?!svg)[\w.+-]+);base64,(.+)$/i.exec(address) ?? [];
  // Base64 may be percent-encoded within an address, and atob wouldn't accept that: '%2B' has to
  // become '+' again, and '%3D' '='.
  return type && data ? { type, data: decodeURIComponent(data) } : null;
}

/**
 * The client may be null: the plugin is still built, and only what goes through ask fails. A
 * picture that its address contains needs no request.
 */
export function getWebPagesPlugin(http: HttpClient | null, files: Files): Plugin {
  // Sends one address to one of the service's paths and parses the answer. T is merely asserted:
  // no field is checked, so a caller gets whatever the JSON held.
  async function ask<T extends object>(context: ResolverContext, path: string, address: string): Promise<T> {
    // Called for its check alone; the database isn't used.
    validateDB(context, 'Only for those who are signed in');
    if (!http) throw new InternalError('No way to the service');
    const auth = decodeAuthData((await retrieveAuthorizedToken(context)) ?? '');
    // The foreign address is the body of the request, not part of its URL, so it needs no
    // encoding.
    const { status, result } = await http.request(context.trc, {
      method: 'POST',
      url: `https://${deployment.serviceHost}/${path}`,
      headers: {
        ...authHeadersFromAuthData(auth, false),
        'x-mono-authn-token': withoutTokenSuffix(auth.token),
      },
      body: address,
    });
    // Any status but 200 is an error. Its message is the text that the service sent or, if that is
    // empty, one with the status.
    if (status !== 200) throw new ServiceError('', '', result || `The page can’t be had: ${status}`);
    const answer = safeParse<T>(result);
    if (!answer) throw new MalformedDataError('No answer about a page');
    return answer;
  }
  return {
    name: 'WebPages',
    defineQueries: () => ({
      WebPage: {
        ...always,
        description:
          'A foreign page as it was sent, and where its address has led. Nothing in it can be trusted.',
        ...operation(WebPageType, { address: 'string' }, ({ address }, context) =>
          ask(context, 'webPage', address),
        ),
      },
      WebPageHead: {
        ...always,
        description:
          'What a foreign page calls itself, and the address of its picture; empty if it says neither.',
        ...operation(WebPageHeadType, { address: 'string' }, ({ address }, context) =>
          ask(context, 'webPageHead', address),
        ),
      },
      WebFile: {
        ...always,
        description: 'A picture of a foreign page, copied into the cache, where it stays for a while.',
        ...operation(WebFileType, { address: 'string' }, async ({ address }, context) => {
          // The service is asked only if the address doesn't hold the picture itself.
          const { type, data } = fileWithin(address) ?? (await ask<WebFile>(context, 'webFile', address));
          // A new id for each call, so asking twice for one picture makes two files.
          const path = `${files.cacheDir}/picked/web-${uuid()}`;
          // atob gives a string with one character per byte, and the character codes are those
          // bytes: 'QUJD' becomes 65, 66, 67. The write is awaited, so the file exists before its
          // path is handed out.
          await files.write(
            path,
            Uint8Array.from(atob(data), (letter) => letter.charCodeAt(0)),
          );
          return { path, mime: type };
        }),
      },
    }),
  };
}
