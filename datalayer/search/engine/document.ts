/** What the index takes from a note or a message. */
import type { IndexedAttributes } from '../../../protocol/noteAttributes';
import type { QDDocumentType } from './fields';

export interface SearchDocument extends IndexedAttributes {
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
}
