/** Foreign pages, which only the service can fetch: browsers don't let the app read them. */
import { InternalError, MalformedDataError, ServiceError } from '../../core/errors';
import { safeParse } from '../../core/json';
import { deployment } from '../../protocol/deployment';
import type { HttpClient } from '../../protocol/zir';
import type { Plugin } from '../contracts/plugins';
import { retrieveAuthorizedToken, validateDB } from '../engine/surface/requestContext';
import { always, schemaToGraphQLArgs, schemaToGraphQLType } from '../engine/surface/types';
import { authHeadersFromAuthData, decodeAuthData } from '../service/auth/authData';
import { withoutTokenSuffix } from '../service/auth/serviceToken';

export const getWebPagesPlugin = (http: HttpClient | null): Plugin => ({
  name: 'WebPages',
  defineQueries: () => ({
    WebPage: {
      type: schemaToGraphQLType({ address: 'string', type: 'string', text: 'string' }, 'WebPage', false),
      ...always,
      args: schemaToGraphQLArgs({ address: 'string' }),
      description:
        'A foreign page as it was sent, and where its address has led. Nothing in it can be trusted.',
      async resolve(_parent, { address }: { address: string }, context) {
        validateDB(context, 'Only for those who are signed in');
        if (!http) throw new InternalError('No way to the service');
        const auth = decodeAuthData((await retrieveAuthorizedToken(context)) ?? '');
        const { status, result } = await http.request(context.trc, {
          method: 'POST',
          url: `https://${deployment.serviceHost}/webPage`,
          headers: {
            ...authHeadersFromAuthData(auth, false),
            'x-mono-authn-token': withoutTokenSuffix(auth.token),
          },
          body: address,
        });
        if (status !== 200) throw new ServiceError('', '', result || `The page can’t be had: ${status}`);
        const page = safeParse<{ address: string; type: string; text: string }>(result);
        if (!page) throw new MalformedDataError('No page');
        return page;
      },
    },
  }),
});
