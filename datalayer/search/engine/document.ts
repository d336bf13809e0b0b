/** What the index takes from a note or a message. */
import type { QDDocumentType } from './fields';

export interface SearchDocument {
  /** The service's id. */
  guid: string;
  type: QDDocumentType;
  version: number;
  /** The markup of a note, the text of a message. */
  content: string;
  title?: string | undefined;
  resourceRecoTopTexts?: readonly string[];
  resourceFileNames?: readonly string[];
  resourceMimes?: readonly string[];
  tasks?: readonly { content?: string | undefined; isCompleted?: boolean }[];
  /** False for a note in the trash, which no search finds. */
  isActive?: boolean;
  notebook?: { guid: string; name: string } | undefined;
  stack?: string | undefined;
  space?: { guid: string; name: string } | undefined;
  tags?: readonly { guid: string; name: string }[];
  author?: string | undefined;
  creatorId?: string | undefined;
  lastEditorId?: string | undefined;
  created?: number | undefined;
  updated?: number | undefined;
  subjectDate?: number | undefined;
  reminderOrder?: number | undefined;
  reminderTime?: number | undefined;
  reminderDoneTime?: number | undefined;
  source?: string | undefined;
  sourceApplication?: string | undefined;
  sourceURL?: string | undefined;
  contentClass?: string | undefined;
  placeName?: string | undefined;
}
