import { useEffect, useState } from 'react';
import { createLogger } from '../../../core/logger';
import type { SharedThing } from '../../../host/types';
import { gql } from '../../data';
import { isExport } from '../../services/links/openFiles';

const logger = createLogger('share-in');

const limitsQuery = gql('{ me { accountLimits { Limits { resourceSizeMax noteSizeMax } } } }');

type SharedFiles = SharedThing['files'];
/** The files that fit into one note. The data layer takes them one after the other. */
function fittingOf(files: SharedFiles, most: { resourceSizeMax: number; noteSizeMax: number }): SharedFiles {
  let room = most.noteSizeMax;
  return files.filter(({ name, size }) => {
    // An export becomes separate notes.
    if (isExport(name)) return true;
    const isFitting = size <= most.resourceSizeMax && size <= room;
    if (isFitting) room -= size;
    return isFitting;
  });
}

/** The files that a note can take; undefined until that is known. */
export function useFitting(files: SharedFiles): SharedFiles | undefined {
  const [fitting, setFitting] = useState(files.length ? undefined : files);
  useEffect(() => {
    if (!files.length) return;
    limitsQuery.execute().then(
      (most) => setFitting(most ? fittingOf(files, most) : files),
      (error) => {
        logger.warn('The data layer will say what is too large', error);
        setFitting(files);
      },
    );
  }, [files]);
  return fitting;
}
