import type { DueWords } from '../../../core/dueDates';
import type { ResourceDictionary } from './resources';
import type { NoteTaskGroup } from './tasks';

export interface EditorBreadcrumb {
  type: 'workspace' | 'notebook' | 'trash';
  label: string;
  id?: string;
  workspaceId?: string;
}

export interface EditorTag {
  id: string;
  label: string;
}

interface EditorReminder {
  doneTime?: number | null;
  time?: number | null;
  order?: number | null;
}

export interface NoteHeader {
  breadcrumbs?: EditorBreadcrumb[];
  tags?: EditorTag[];
  reminder?: EditorReminder;
}

export interface CeUser {
  displayName?: string;
  authToken?: string;
  serviceHost?: string;
  shardID?: string;
  userID?: string;
  accountType?: string;
}

export interface TypeBehind {
  code?: boolean;
  email?: boolean;
  emoticon?: boolean;
  heading?: boolean;
  horizontalrule?: boolean;
  list?: boolean;
  phone?: boolean;
  table?: boolean;
  todo?: boolean;
  url?: boolean;
}

/** The page's own words; English where the host gives none. */
export interface PageTexts {
  /** What a screen reader calls the field of the text. */
  body?: string;
  /** What a screen reader calls the notebook and the space above the title. */
  place?: string;
  titlePlaceholder?: string;
  bodyPlaceholder?: string;
  templates?: string;
  clip?: string;
  contact?: string;
  tasks?: string;
  /** Stands where a picture can't be pasted. */
  image?: string;
  attachment?: string;
  encrypted?: string;
  downloadFailed?: string;
  uploadFailed?: string;
  tryAgain?: string;
  recording?: string;
  drive?: string;
  driveFileMissing?: string;
  connect?: string;
  reminder?: string;
  flagged?: string;
  /** The names of reminders relative to a due date, by their distance from it in milliseconds. */
  taskReminders?: Readonly<Record<string, string>>;
  /** The words for due dates. */
  due?: DueWords;
}

/** Everything the page needs to show a note. Each field may be absent; the page may be set up again at any time. */
export interface CeSetupConfig {
  global?: { locale?: string; texts?: PageTexts };
  rte?: {
    active?: boolean;
    autoFocusOnEmpty?: boolean;
    resources?: ResourceDictionary;
    taskGroups?: NoteTaskGroup[];
    qdml?: string;
    resourceConfig?: { openLinkNotifications?: boolean };
    smartScroll?: boolean;
    smartHeight?: boolean;
    smartMarginThreshold?: number;
    cryptReadOnly?: boolean;
    eagerContentChanged?: boolean;
    richlinkConversion?: boolean;
    trackContext?: boolean;
    typebehind?: TypeBehind;
    viewMode?: boolean;
    imageConfig?: { annotate?: boolean; ink?: boolean; preview?: boolean };
  };
  accentuate?: { values: string[] };
  noteLayout?: { marginLeft?: number; marginRight?: number; marginTop?: number; useFullWidth?: boolean };
  find?: {
    limit?: number;
    highlight?: string;
    excludeMatches?: boolean;
    noteSearchMatching?: boolean;
    selector?: string;
  };
  platform?: Record<string, string>;
  template?: { contentClass?: string };
  templates?: { enabled?: boolean; disablePlaceholderButton?: boolean; url?: string };
  user?: CeUser;
  note?: NoteHeader & {
    title?: string;
    /** How many characters the title may have. */
    longestTitle?: number;
    source?: string;
    sourceURL?: string;
    sourceApplication?: string;
    contentClass?: string;
    guid?: string;
    notebookGuid?: string;
    shareKey?: string;
    newNote?: boolean;
  };
  env?: {
    client?: string;
    platform?: string;
    inputMeta?: InputMeta;
    /** In px, "16" when absent. */
    defaultNoteFontSize?: string;
    /** Size of the phone's text compared with its normal size; 1 when absent. */
    fontScale?: number;
  };
  /** How addresses of the service begin in notes, and how they begin for any browser. Copied text contains the latter. */
  serviceAddress?: { inside: string; outside: string };
  analytics?: boolean;
  async?: boolean;
  debug?: boolean;
  stayInEditMode?: boolean;
  doubleClickToEnterEditMode?: boolean;
  darkmode?: boolean;
  enabledApps?: string[];
  defaultApp?: string;
  lockDefaultApp?: boolean;
  preferredEditor?: string;
  lockEditor?: boolean;
  resourceServer?: { origin: string; token: string };
  contactBlocksEnabled?: boolean;
  task?: { editing?: boolean; timezonePickerEnabled?: boolean; sourceOfChange?: string };
}

export interface EditorPreferences {
  typebehind: TypeBehind;
  modes: Pick<CeSetupConfig, 'stayInEditMode' | 'doubleClickToEnterEditMode'>;
}

export interface InputMeta {
  keyboardProvider: string | null;
}
