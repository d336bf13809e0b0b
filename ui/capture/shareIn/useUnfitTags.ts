import { useEffect, useState } from 'react';
import { createLogger } from '../../../core/logger';
import { gql } from '../../data';
import type { Tag } from './choice';
import type { Container } from './places';

const logger = createLogger('share-in');

const notebookAccountsQuery = gql('query ($id: String!) { Notebook(id: $id) { syncContexts } }');
const spaceAccountsQuery = gql('query ($id: String!) { Workspace(id: $id) { syncContexts } }');
const tagAccountsQuery = gql('{ TagList { list { id syncContexts } } }');

const none: ReadonlySet<string> = new Set();

/**
 * The tags that can't be used in this place. Tags belong to an account, so the user's own don't fit in the notebook of
 * somebody else.
 */
export function useUnfitTags(place: Container | null, chosen: readonly Tag[]): ReadonlySet<string> {
  const [unfit, setUnfit] = useState(none);
  const { id, isWorkspace } = place ?? {};
  // biome-ignore lint/correctness/useExhaustiveDependencies: a chosen tag may be a new one
  useEffect(() => {
    if (!id) return setUnfit(none);
    let isWanted = true;
    const accounts = isWorkspace ? spaceAccountsQuery : notebookAccountsQuery;
    const look = async () => {
      const [ofPlace, tags] = await Promise.all([accounts.execute({ id }), tagAccountsQuery.execute()]);
      const others = tags.filter((tag) => !tag.syncContexts.some((account) => ofPlace?.includes(account)));
      if (isWanted) setUnfit(new Set(others.map((tag) => tag.id)));
    };
    look().catch((error) => logger.warn('Nobody knows which tags the place can take', error));
    return () => {
      isWanted = false;
    };
  }, [id, isWorkspace, chosen]);
  return unfit;
}
