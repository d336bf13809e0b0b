/** What mutations answer that report their success alone. */
import type { GraphQLOutputType } from 'graphql';
import { schemaToGraphQLType } from './types';

export const GenericMutationResult: GraphQLOutputType = schemaToGraphQLType(
  { success: 'boolean' },
  'GenericMutationResult',
  false,
);
