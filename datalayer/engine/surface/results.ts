/** Result types that many mutations share. */
import type { GraphQLOutputType } from 'graphql';
import { schemaToGraphQLType } from './types';

/** For mutations that create something: `result` is its id. */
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
