export * from './accessors';
export * from './keys';
export * from './options';
export * from './providers';
export * from './sorting';
export * from './sortOrders';
export {
  GLOBAL_PREFERENCES,
  preferencesOf,
  UserPreferences,
  type UserPreferencesSubscription,
} from './UserPreferences';
