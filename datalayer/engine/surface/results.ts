/** Result types that many mutations share. */
import type { GraphQLOutputType } from 'graphql';
import { schemaToGraphQLType } from './types';

export const GenericMutationResult: GraphQLOutputType = schemaToGraphQLType(
  { success: 'boolean' },
  'GenericMutationResult',
  false,
);
