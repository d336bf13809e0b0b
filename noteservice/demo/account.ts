/** The form in which a demo account is written down. */
export interface DemoFile {
  mime: string;
  make(): Uint8Array;
  width?: number;
  height?: number;
}
export interface DemoNote {
  title: string;
  notebook: string;
  tags?: readonly string[];
  /** When it was written, and when it was last touched: days before today, and the time of day. */
  written: readonly [days: number, time: string];
  touched?: readonly [days: number, time: string];
  /** Days from today. */
  reminder?: readonly [days: number, time: string];
  reminderDone?: boolean;
  inTrash?: boolean;
  /** A page that was taken from the web. */
  clippedFrom?: string;
  text: string;
}
export interface DemoAccount {
  email: string;
  password: string;
  name: string;
  /** The first one is the default notebook. */
  notebooks: readonly { name: string; stack?: string }[];
  /** A tag with its parent. */
  tags: readonly (readonly [name: string, parent?: string])[];
  searches: readonly (readonly [name: string, query: string])[];
  shortcuts: readonly (readonly [kind: 'Note' | 'Notebook' | 'Tag' | 'Stack', name: string])[];
  files: Readonly<Record<string, DemoFile>>;
  notes: readonly DemoNote[];
}
