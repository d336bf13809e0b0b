import { safeParse } from '../../../core/json';
import type { StartProperties } from '../../../host/types';
import type { TextKey } from '../../i18n';

/** As the device's system names them. */
export const CommandReturnCode = { OK: -1, CANCEL: 0, ERROR: -2 } as const;
export type CommandReturnCode = (typeof CommandReturnCode)[keyof typeof CommandReturnCode];

export const CommandAction = {
  InsertTextNote: 'insert_text_note',
  VerifyNotebook: 'verify_notebook',
  SelectNotebook: 'select_notebook',
  CheckAuth: 'check_auth',
} as const;
export type CommandAction = (typeof CommandAction)[keyof typeof CommandAction];

/** What a widget on the home screen asks for. */
export interface Command {
  action?: string;
  title?: string;
  text?: string;
  /** Of a notebook or a space. */
  notebook_guid?: string;
  is_workspace?: boolean;
}
export type CommandError = TextKey<'Actions'> & `command${string}`;
export interface ActionProps {
  unparsedCommand: string;
  command: Command;
  onSuccess(text: string): void;
  onCancel(text: string): void;
  onError(key: CommandError): void;
}

export function parseCommand({ command }: Pick<StartProperties, 'command'>): Command | null {
  const parsed = safeParse<Command>(command);
  return typeof parsed === 'object' ? parsed : null;
}

/** What the widget keeps of a place. */
export const containerRecord = (
  label: string | undefined,
  id: string | undefined,
  isSpace?: boolean,
): string => JSON.stringify({ notebook: label, notebook_guid: id, is_workspace: isSpace });
