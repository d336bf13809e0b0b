/** Collects what the plugins add to the data layer. */
import type { MutationRule, MutatorDefinition } from '../contracts/graph';
import type {
  BackgroundWork,
  BlobUploadDef,
  EntityTypeEntry,
  FileUploader,
  Plugin,
  PluginContext,
} from '../contracts/plugins';
import { DefinedNames } from '../engine/surface/names';
import { coreMutators, coreRules } from '../model/mutators';
import { coreTypes } from '../model/types';

/**
 * Claimed as the owner of the core model's names, in the place where a plugin's own name stands.
 */
const OWN = 'the data layer itself';

export interface Contributions {
  types: readonly EntityTypeEntry[];
  mutatorDefs: Readonly<Record<string, MutatorDefinition>>;
  mutationRules: readonly MutationRule[];
  backgroundWork: Readonly<Record<string, BackgroundWork>>;
  fileUploaders: Readonly<Record<string, FileUploader>>;
  /** What may be uploaded into a field of a node. */
  uploadDef(nodeType: string, field: string): BlobUploadDef | undefined;
  names: DefinedNames;
}

/** If two plugins define the same name, that is an error, and the data layer doesn't start. */
export function collectContributions(plugins: readonly Plugin[], context: PluginContext): Contributions {
  const names = new DefinedNames();
  const types: Record<string, EntityTypeEntry> = {};
  const mutatorDefs: Record<string, MutatorDefinition> = {};
  const mutationRules: MutationRule[] = [...coreRules];
  const backgroundWork: Record<string, BackgroundWork> = {};
  const fileUploaders: Record<string, FileUploader> = {};
  // Kept apart until all plugins have been read, so that a plugin may give a resolver for a type
  // that a later plugin in the list defines.
  const dataResolvers: Record<string, NonNullable<EntityTypeEntry['dataResolver']>> = {};

  // Claims each name before storing it. The kind is part of what is claimed, so a node type and a
  // mutation may share a name, but two mutations may not.
  const add = <T>(into: Record<string, T>, kind: string, owner: string, all: Readonly<Record<string, T>>) => {
    for (const [name, value] of Object.entries(all)) {
      names.claim(`the ${kind} ${name}`, owner);
      into[name] = value;
    }
  };
  // An alias is claimed in the same words as a mutation's name, so it can clash with a name as
  // well as with another alias.
  const addMutators = (owner: string, all: Readonly<Record<string, MutatorDefinition>>) => {
    add(mutatorDefs, 'mutation', owner, all);
    for (const { clientAlias } of Object.values(all))
      if (clientAlias) names.claim(`the mutation ${clientAlias}`, owner);
  };
  add(types, 'node type', OWN, Object.fromEntries(coreTypes.map((entry) => [entry.typeDef.name, entry])));
  addMutators(OWN, coreMutators);
  for (const plugin of plugins) {
    const { name } = plugin;
    add(types, 'node type', name, plugin.entityTypes?.(context) ?? {});
    addMutators(name, plugin.mutatorDefs?.(context) ?? {});
    // Rules have no names, so nothing is claimed for them. Their order is the core's first, then
    // that of the plugins.
    mutationRules.push(...(plugin.mutationRules?.(context) ?? []));
    add(dataResolvers, 'data resolver of', name, plugin.dataResolvers?.(context) ?? {});
    add(backgroundWork, 'sync activity', name, plugin.syncActivities?.(context) ?? {});
    add(fileUploaders, 'file uploader of', name, plugin.defineFileUploaderOverrides?.() ?? {});
  }
  // Makes a new entry instead of changing the one that the core or a plugin handed over. The
  // collected resolver replaces one that the entry already has.
  for (const [type, dataResolver] of Object.entries(dataResolvers))
    types[type] = { ...types[type]!, dataResolver };
  return {
    types: Object.values(types),
    mutatorDefs,
    mutationRules,
    backgroundWork,
    fileUploaders,
    // Reads the collected types at the time of the call. An unknown type, a type without upload
    // definitions and an unknown field all give undefined.
    uploadDef: (nodeType, field) => types[nodeType]?.blobUploadDefs?.[field],
    names,
  };
}
