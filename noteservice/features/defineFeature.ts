import type { IncomingMessage, ServerResponse } from 'node:http';
import type * as stores from '../../protocol/service';
import type { UserRecord } from '../accounts/accounts';
import type { Command } from '../commands/commands';
import type { Service } from '../service';
import type { Handlers } from '../stores/types';

export interface FeatureRequest {
  service: Service;
  req: IncomingMessage;
  res: ServerResponse;
  url: URL;
  /** The path, without the parts that name an account or a shard. */
  path: string;
  body: Uint8Array;
}
/** One of the demo accounts, with the guids of its things by title or name. */
export interface DemoUser {
  user: UserRecord;
  notes: ReadonlyMap<string, string>;
  notebooks: ReadonlyMap<string, string>;
  tags: ReadonlyMap<string, string>;
}
export interface StoreHandlers {
  user: Handlers<typeof stores.UserStore>;
  note: Handlers<typeof stores.NoteStore>;
  utility: Handlers<typeof stores.UtilityStore>;
  message: Handlers<typeof stores.MessageStore>;
  communication: Handlers<typeof stores.CommunicationEngine>;
  experiments: Handlers<typeof stores.ExperimentsService>;
}
export interface ServiceFeature {
  /** Commands by name. Each runs once, and its answer is remembered in the same commit. */
  commands?: Readonly<Record<string, Command>>;
  stores?: Partial<StoreHandlers>;
  /** Answers requests for the feature's own addresses. Returns false for all others. */
  answer?(request: FeatureRequest): boolean | Promise<boolean>;
  /** Called once, when the service starts. */
  start?(service: Service): void;
  /** Adds contents to a demo account that is being created. */
  seedDemo?(service: Service, of: DemoUser): void;
}
export const defineFeature = (feature: ServiceFeature): ServiceFeature => feature;
