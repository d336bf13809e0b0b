/** Asks the service which of its messages the app should show now. The caller must remember the answer. */
import { GraphQLEnumType, GraphQLInputObjectType, GraphQLList, GraphQLObjectType } from 'graphql';
import type { Trace } from '../../core/trace';
import {
  TCommEngineClientType,
  TCommEngineEventType,
  type TCommEngineMessageRequest,
  TCommEnginePlacement,
} from '../../protocol/service';
import type { AuthData } from '../contracts/auth';
import type { Plugin, ResolverEntry } from '../contracts/plugins';
import type { ThriftComm } from '../contracts/stores';
import { retrieveAuthorizedToken } from '../engine/surface/requestContext';
import { schemaToGraphQLArgs, schemaToGraphQLType } from '../engine/surface/types';
import { decodeAuthData } from '../service/auth/authData';

export const enumToGraphQLEnumValues = (members: Readonly<Record<string, number>>) =>
  Object.fromEntries(Object.entries(members).map(([name, value]) => [name, { value }]));
const enumOf = (name: string, members: Readonly<Record<string, number>>) =>
  new GraphQLEnumType({ name, values: enumToGraphQLEnumValues(members) });

const CommEvent = new GraphQLInputObjectType({
  name: 'CommEvent',
  fields: {
    timeOccurred: { type: schemaToGraphQLType('timestamp') },
    messageKey: { type: schemaToGraphQLType('string') },
    label: { type: schemaToGraphQLType('string') },
    type: { type: enumOf('CommEngineEventType', TCommEngineEventType) },
  },
});
const content = schemaToGraphQLType(
  { templateUri: 'string?', contentVariablesJson: 'string?' },
  'MessageContent',
);
const text = { type: schemaToGraphQLType('string') };
const number = { type: schemaToGraphQLType('number') };
const InAppMessage = new GraphQLObjectType({
  name: 'InAppMessage',
  fields: {
    key: text,
    priority: number,
    content: { type: content },
    messageContent: { type: content },
    placement: number,
    offline: { type: schemaToGraphQLType('boolean') },
    expires: number,
  },
});
const CommEngineResponseSchema = new GraphQLObjectType({
  name: 'CommEngineResponseSchema',
  fields: {
    messages: { type: new GraphQLList(InAppMessage) },
    messageRequestGuid: text,
    config: { type: schemaToGraphQLType({ cooldownPeriodMillis: 'number?' }, 'Config') },
  },
});

interface SyncMessagesArgs extends Omit<TCommEngineMessageRequest, 'knownMessages'> {
  knownMessages?: readonly string[] | null;
}
export function syncMessages(
  trc: Trace,
  thriftComm: ThriftComm,
  { token, urls }: AuthData,
  { knownMessages, ...args }: SyncMessagesArgs,
) {
  return thriftComm.getCommunicationEngine(urls.communicationEngineUrl).syncMessages(trc, token, {
    ...args,
    knownMessages: knownMessages?.map((key) => ({ key })) ?? null,
  });
}

const SyncMessages: ResolverEntry = {
  type: CommEngineResponseSchema,
  args: {
    ...schemaToGraphQLArgs({
      guid: 'string?',
      knownMessages: 'string[]?',
      locale: 'string?',
      commEngineJsVersion: 'int?',
      nativeClientVersion: 'int?',
      uiLanguage: 'string?',
    }),
    supportedPlacements: { type: new GraphQLList(enumOf('SupportedPlacement', TCommEnginePlacement)) },
    events: { type: new GraphQLList(CommEvent) },
    clientType: { type: enumOf('ClientType', TCommEngineClientType) },
  },
  async resolve(_parent, args: SyncMessagesArgs | undefined, context) {
    if (!args) throw new Error('Missing args for commEngineResolver');
    const auth = decodeAuthData((await retrieveAuthorizedToken(context)) ?? '');
    const answer = await syncMessages(context.trc, context.thriftComm, auth, args);
    if (!answer.messages) return answer;
    const messages = answer.messages.map((message) => ({ ...message, messageContent: message.content }));
    return { ...answer, messages };
  },
};

export const getQDCommEnginePlugin = (): Plugin => ({
  name: 'QDCommEngine',
  defineMutators: () => ({ SyncMessages }),
});
