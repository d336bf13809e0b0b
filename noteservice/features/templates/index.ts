/*
 * Stores a template for the calling user: the hashes and types of the source note's files are kept
 * first, then the entity is saved and its id returned.
 */
import { ClientVantleTypes } from '../../../protocol/vantle';
import type { Command } from '../../commands/commands';
import { newRef, read, readText } from '../calls';
import { defineFeature } from '../defineFeature';
import { keepFiles } from './files';

const templateCreate: Command = (call) => {
  const { service, user, params, timestamp } = call;
  const ref = newRef(call, 'Template', ClientVantleTypes.EntityType.TEMPLATE);
  const [label, content] = [readText(params, 'label'), readText(params, 'content')];
  const given = read(params, { taskGroups: 'unknown[]', files: 'unknown[]' });
  const files = (given.files ?? []) as unknown[];
  // A null entry, or one without an id, becomes the text "undefined" instead of throwing.
  const idOf = (file: unknown) => String((file as { id?: unknown } | null)?.id);
  keepFiles(service, user, readText(params, 'note'), new Set(files.map(idOf)));
  const times = { created: timestamp, updated: timestamp };
  // The later `files` overrides the one in `given`, so a missing list is stored as []. Entries
  // that keepFiles skipped are stored too.
  service.entities.put(
    { ref, ownerId: user.id, label, content, ...given, files, ...times },
    { user: user.id },
  );
  return { result: { result: ref.id } };
};

export default defineFeature({ commands: { templateCreate } });
