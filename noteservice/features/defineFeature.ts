import type { IncomingMessage, ServerResponse } from 'node:http';
import type * as stores from '../../protocol/service';
import type { UserRecord } from '../accounts';
import type { Command } from '../commands';
import type { Service } from '../service';
import type { Handlers } from '../stores/types';

export interface FeatureRequest {
  service: Service;
  req: IncomingMessage;
  res: ServerResponse;
  url: URL;
  /** Without the parts of the address that name an account or a shard. */
  path: string;
  body: Uint8Array;
}
/** One of the accounts of the demo, with the guids of what it has, by title or name. */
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
  /** What the devices ask for by name; each runs once, in one commit with the memory of its answer. */
  commands?: Readonly<Record<string, Command>>;
  stores?: Partial<StoreHandlers>;
  /** Answers requests for addresses of its own; false for all others. */
  answer?(request: FeatureRequest): boolean | Promise<boolean>;
  /** Adds to a demo account while it is made. */
  seedDemo?(service: Service, of: DemoUser): void;
}
export const defineFeature = (feature: ServiceFeature): ServiceFeature => feature;
