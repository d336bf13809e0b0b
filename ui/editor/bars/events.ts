import { useEffect } from 'react';
import type {
  CommonEditorHighlight,
  ContextRecord,
  EditorContext,
  ParagraphContext,
} from '../../../pages/editor/protocol';
import { host, useLatest } from '../../kit';

/**
 * Bars and panels may be drawn in roots of their own, so they can't call the screen, or the other way round. Both send
 * events here, addressed by an owner id.
 */
const CustomItemEventNotification = 'CustomItemEvent';
export interface CustomItemEvent<P = unknown> {
  owner: string;
  payload?: P;
}

export const NoteEditorParagraphContextChangeOwner = 'ce-update-context-paragraph';
export const NoteEditorTableContextChangeOwner = 'ce-update-context-table';
export const MicrotemplateBarOpenChanged = 'ce-microtemplate-bar-open-changed';
export const keyboardBarsCoordinatorOwner = 'keyboard-bars-coordinator';
export const FormattingPanelModalOwner = 'FormattingPanelModalOwner';

export type EnabledMap = Partial<ContextRecord['enabled']>;

export interface ParagraphContextRecord {
  /** Owner ids of whom it concerns. */
  panels: readonly string[];
  context?: { state?: Partial<ParagraphContext['state']>; value?: Partial<ParagraphContext['value']> };
  enabled?: EnabledMap;
  isTabBarVisible?: boolean;
  isCodeBlock?: boolean;
  highlight?: CommonEditorHighlight;
  fontColor?: string;
  linkContext?: EditorContext['link'];
}
export interface TableContextRecord {
  panels: readonly string[];
  context?: Partial<NonNullable<EditorContext['table']>>;
  enabled?: EnabledMap;
}

export const emitItem = (owner: string, payload?: unknown): void =>
  host().events.emit(CustomItemEventNotification, { owner, payload } satisfies CustomItemEvent);

export const onItem = (listener: (event: CustomItemEvent) => void): (() => void) =>
  host().events.on(CustomItemEventNotification, listener);

/** Calls `listener` for events while the component exists. */
export function useItemEvents(listener: (event: CustomItemEvent) => void): void {
  const latest = useLatest(listener);
  useEffect(() => onItem((event) => latest.current(event)), [latest]);
}

function useContextRecords<R extends { panels: readonly string[] }>(
  sender: string,
  owner: string,
  take: (record: R) => void,
): void {
  useItemEvents((event) => {
    if (event.owner !== sender) return;
    const record = event.payload as R | undefined;
    if (record?.panels?.includes(owner)) take(record);
  });
}
export const useParagraphContext = (owner: string, take: (record: ParagraphContextRecord) => void): void =>
  useContextRecords(NoteEditorParagraphContextChangeOwner, owner, take);
export const useTableContext = (owner: string, take: (record: TableContextRecord) => void): void =>
  useContextRecords(NoteEditorTableContextChangeOwner, owner, take);

/** Asks the page for its state once the component is listening, since the page only reports changes. */
export function useRefreshedContext(owner: string): void {
  useEffect(() => emitItem(owner, { kind: 'refreshcontext' }), [owner]);
}
