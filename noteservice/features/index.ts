/**
 * What the service offers besides notes. Each folder here is a feature. Its `index.ts` exports one as default, made
 * with `defineFeature.ts`, and the service finds it by itself.
 */
import type { Command } from '../commands/commands';
import type { ServiceFeature, StoreHandlers } from './defineFeature';

export type { DemoUser, FeatureRequest, ServiceFeature } from './defineFeature';

const modules = import.meta.glob<{ default: ServiceFeature }>('./*/index.ts', { eager: true });
/** A function, because features import from the service, which imports them. */
export const features = (): ServiceFeature[] => Object.values(modules).map((module) => module.default);

export function commandOf(name: string): Command | undefined {
  for (const { commands } of features()) if (commands && Object.hasOwn(commands, name)) return commands[name];
  return undefined;
}
export function handlerOf(store: keyof StoreHandlers, method: string) {
  for (const { stores: own } of features()) {
    const handlers = own?.[store] as Record<string, unknown> | undefined;
    if (handlers && Object.hasOwn(handlers, method)) return handlers[method];
  }
  return undefined;
}
