export * from './accessors';
export * from './keys';
export * from './options';
export * from './providers';
export * from './sorting';
export {
  GLOBAL_PREFERENCES,
  preferencesOf,
  UserPreferences,
  type UserPreferencesSubscription,
} from './UserPreferences';
