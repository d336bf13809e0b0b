import type { CommonEditorResourceState } from './enumerations';

/** Words recognized in an image, as the recognition data writes them. */
export interface ResourceRecognition {
  lang?: string;
  type?: string;
  hash?: string;
  height?: string;
  width?: string;
  items: { x: string; y: string; width: string; height: string; text: string[] }[];
}

/** An attachment. The page finds it by `hash`, and a placeholder by `reference`. */
export interface CommonEditorResource {
  url?: string;
  mime?: string;
  hash?: string;
  reference?: string;
  isInk?: boolean;
  filename?: string;
  width?: number;
  height?: number;
  filesize?: number;
  /** How long a sound lasts. */
  seconds?: number;
  recognition?: ResourceRecognition;
  state?: CommonEditorResourceState;
  /** 0 to 1, while loading. */
  progress?: number;
  viewAs?: ResourceViewAs;
  /** The file itself, for images. Without it the page asks by "resourceNeeded" once the image comes into view. */
  blob?: Blob;
}

export type ResourceViewAs = 'attachment' | 'image';

export interface ResourceViewAsOptions {
  current: ResourceViewAs;
  options: ResourceViewAs[];
}

/** Attachments by hash, or by reference if they have none yet. The host creates this record. */
export type ResourceDictionary = Record<string, CommonEditorResource>;

/** An entry of the exec-command "resources". */
export interface ResourceItem extends CommonEditorResource {
  action: 'insert' | 'update';
  /** Absent: at the caret. */
  pos?: 'top' | 'bottom';
  /** The bookmark where an attachment is to be inserted, so that the user can go on writing. */
  bookmark?: string;
  undoable?: boolean;
  /** `url` of the placeholder that an update replaces; `reference` or `hash` find it too. */
  originalURL?: string;
}

/** One of the note's images. */
export interface GalleryItem {
  resource: CommonEditorResource;
  naturalWidth: number;
  naturalHeight: number;
  /** The picture is part of something else, such as a contact, and can't be changed on its own. */
  isPart?: boolean;
}

export interface GallerySelection {
  hash?: string;
  reference?: string;
  /** How many equal pictures come before it. */
  place?: number;
}
