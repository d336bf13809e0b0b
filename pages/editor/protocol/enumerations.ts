/**
 * Gives the protocol its fixed sets of strings, each as a constant object and a type with the same
 * name. `Values` turns such an object into the union of its values: for
 * `CommonEditorContentFormat` that is 'qdml' | 'plain'. This relies on `as const`, without which
 * the union would widen to string. The strings themselves travel in the messages, so changing one
 * changes the protocol for both sides.
 */
type Values<T> = T[keyof T];

export const CommonEditorContentFormat = { QDML: 'qdml', Plain: 'plain' } as const;
export type CommonEditorContentFormat = Values<typeof CommonEditorContentFormat>;

/** `Restore` puts the caret back to where it was before the page lost the focus. */
export const CommonEditorFocusArea = { Title: 'title', Body: 'notebody', Restore: 'restore' } as const;
export type CommonEditorFocusArea = Values<typeof CommonEditorFocusArea>;

/**
 * Names places that can have the focus, as `focusState` returns them. `Restore` is missing because
 * it is a request and not a place.
 */
export const CommonEditorFocusField = { Title: 'title', Body: 'notebody' } as const;
export type CommonEditorFocusField = Values<typeof CommonEditorFocusField>;

export const CommonEditorFontFamily = {
  SansSerif: 'sans-serif',
  Serif: 'serif',
  SlabSerif: 'slab-serif',
  Monospace: 'monospace',
  Script: 'script',
  Handwritten: 'handwritten',
  Mixed: 'mixed',
} as const;
export type CommonEditorFontFamily = Values<typeof CommonEditorFontFamily>;

/**
 * `Mixed` is "" here, while the other sets with such a member use 'mixed'.
 */
export const CommonEditorHeading = {
  P: 'p',
  H1: 'h1',
  H2: 'h2',
  H3: 'h3',
  H4: 'h4',
  H5: 'h5',
  H6: 'h6',
  Mixed: '',
} as const;
export type CommonEditorHeading = Values<typeof CommonEditorHeading>;

/**
 * Has no member for unhighlighted text: `setHighlight` takes null for that, and the context leaves
 * the value out.
 */
export const CommonEditorHighlight = {
  Yellow: 'yellow',
  Red: 'red',
  Green: 'green',
  Blue: 'blue',
  Purple: 'purple',
  Orange: 'orange',
  Mixed: 'mixed',
} as const;
export type CommonEditorHighlight = Values<typeof CommonEditorHighlight>;

export const CommonEditorListStyle = {
  None: 'none',
  OrderedList: 'ol',
  UnorderedList: 'ul',
  TODOList: 'todolist',
  Mixed: 'mixed',
} as const;
export type CommonEditorListStyle = Values<typeof CommonEditorListStyle>;

/**
 * The key `Full` stands for the string 'justify', so look for that one in messages.
 */
export const CommonEditorStyleJustify = {
  None: 'none',
  Center: 'center',
  Full: 'justify',
  Left: 'left',
  Right: 'right',
} as const;
export type CommonEditorStyleJustify = Values<typeof CommonEditorStyleJustify>;

export const CommonEditorResourceState = {
  Unloaded: 'unloaded',
  Loaded: 'loaded',
  Loading: 'loading',
  Error: 'error',
  Capturing: 'capturing',
} as const;
export type CommonEditorResourceState = Values<typeof CommonEditorResourceState>;

export const CommonEditorTableVerticalAlignment = { Bottom: 'bottom', Middle: 'middle', Top: 'top' } as const;
export type CommonEditorTableVerticalAlignment = Values<typeof CommonEditorTableVerticalAlignment>;

export const CommonEditorGoogleScopesEnum = {
  Drive: 'DRIVE',
  Calendar: 'CALENDAR',
  Contacts: 'CONTACTS',
} as const;
export type CommonEditorGoogleScopesEnum = Values<typeof CommonEditorGoogleScopesEnum>;

/**
 * `Offline` and `Indeterminable` keep an unreachable or unknown connection apart from
 * `Disconnected`, which a boolean couldn't do.
 */
export const CommonEditorGoogleServicesConnectivityEnum = {
  Connected: 'connected',
  Disconnected: 'disconnected',
  Offline: 'offline',
  Indeterminable: 'indeterminable',
} as const;
export type CommonEditorGoogleServicesConnectivityEnum = Values<
  typeof CommonEditorGoogleServicesConnectivityEnum
>;
