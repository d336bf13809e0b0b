/** The types in which demo accounts are written. */
export interface DemoFile {
  mime: string;
  make(): Uint8Array;
  width?: number;
  height?: number;
}
/** Days before today, or from today, and the time of day. */
export type DemoTime = readonly [days: number, time: string];
export interface DemoText {
  title: string;
  tags?: readonly string[];
  written: DemoTime;
  /** When it was last changed. */
  touched?: DemoTime;
  reminder?: DemoTime;
  reminderDone?: boolean;
  inTrash?: boolean;
  /** A page that was taken from the web. */
  clippedFrom?: string;
  text: string;
}
export interface DemoNote extends DemoText {
  notebook: string;
}
export interface DemoAccount {
  email: string;
  password: string;
  name: string;
  /** When the account was made. If it isn't given, shortly before the oldest note. */
  since?: string;
  /** Gets to know what is new since the older app. */
  hasUsedOldApp?: boolean;
  /** The first one is the default notebook. */
  notebooks: readonly { name: string; stack?: string }[];
  tags: readonly (readonly [name: string, parent?: string])[];
  searches: readonly (readonly [name: string, query: string])[];
  shortcuts: readonly (readonly [kind: 'Note' | 'Notebook' | 'Tag' | 'Stack', name: string])[];
  files: Readonly<Record<string, DemoFile>>;
  notes: readonly DemoNote[];
}

/** People are named by their first names. */
export interface DemoBusiness {
  id: number;
  name: string;
  people: readonly { email: string; name: string; isAdmin?: boolean }[];
  files: Readonly<Record<string, DemoFile>>;
  tags: readonly string[];
  spaces: readonly {
    name: string;
    description: string;
    by: string;
    /** Colleagues can join by themselves, or ask to. Others don't see it. */
    entry?: 'open' | 'onRequest';
    members: readonly string[];
    pinned: readonly string[];
  }[];
  notebooks: readonly {
    name: string;
    by: string;
    space?: string;
    sharedWith?: readonly string[];
    /** If set, the notebook is published to all colleagues with this description. */
    published?: string;
  }[];
  /** Each note is in a space, in a notebook, or in its writer's own notebook. */
  notes: readonly (DemoText & { by: string; place?: string; sharedWith?: readonly string[] })[];
  /** The author of the first message begins the chat. People have read what came before their own messages. */
  chats: readonly {
    with: readonly string[];
    messages: readonly (readonly [by: string, at: DemoTime, text: string])[];
  }[];
}
