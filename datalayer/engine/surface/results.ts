/** What mutations answer that report their success alone. */
import type { GraphQLOutputType } from 'graphql';
import { schemaToGraphQLType } from './types';

/** What mutations answer that make something: `result` is its id. */
export const GenericMutationResultWithData: GraphQLOutputType = schemaToGraphQLType(
  { result: 'string', success: 'boolean' },
  'GenericMutationResultWithData',
  false,
);
export const GenericMutationResult: GraphQLOutputType = schemaToGraphQLType(
  { success: 'boolean' },
  'GenericMutationResult',
  false,
);
