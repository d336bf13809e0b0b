/*
 * Turns the raw command text into an action component and mounts it for a signed-in user. The
 * parsed action name picks the component, and the auth state decides whether it may run or the
 * command ends with an error. Success, cancel and error callbacks all pass through finish, which
 * lets just the first answer out.
 */
import { type ComponentType, memo, useEffect, useMemo, useRef } from 'react';
import { logger } from '../../../core/logger';
import type { StartProperties } from '../../../host/types';
import { AuthStateEnum, authStateQuery, useSubscription } from '../../data';
import { I18NTable, translate } from '../../i18n';
import { useLatest } from '../../kit';
import {
  type ActionProps,
  CommandAction,
  type CommandError,
  CommandReturnCode,
  parseCommand,
} from './commands';
import { InsertTextNoteAction } from './InsertTextNoteAction';
import { SelectNotebookAction, VerifyNotebookAction } from './notebookActions';

/** Only called with a signed-in user. */
function CheckAuthAction({ onSuccess }: ActionProps): null {
  // biome-ignore lint/correctness/useExhaustiveDependencies: one command, one answer
  useEffect(() => onSuccess('{}'), []);
  return null;
}

/**
 * The keys are the strings that arrive as the command's action. A new action needs an entry here,
 * or it ends as commandInternalError.
 */
const actions: Record<string, ComponentType<ActionProps>> = {
  [CommandAction.InsertTextNote]: InsertTextNoteAction,
  [CommandAction.VerifyNotebook]: VerifyNotebookAction,
  [CommandAction.SelectNotebook]: SelectNotebookAction,
  [CommandAction.CheckAuth]: CheckAuthAction,
};

interface Props extends StartProperties {
  onFinishAction(code: CommandReturnCode, text: string): void;
}
/** Carries out what a widget has asked for, and answers once. */
export const CommandManager = memo(function CommandManager({ onFinishAction, ...properties }: Props) {
  const { command: unparsedCommand = null } = properties;
  const command = useMemo(() => parseCommand({ command: unparsedCommand }), [unparsedCommand]);
  const { data: authState } = useSubscription(authStateQuery);
  const latest = useLatest(onFinishAction);
  // A ref and not state, because a second answer may come before the next render and must already
  // see the change.
  const isAnswered = useRef(false);
  const finish = (code: CommandReturnCode, text: string) => {
    if (!isAnswered.current) latest.current(code, text);
    isAnswered.current = true;
  };
  const onError = (key: CommandError) => finish(CommandReturnCode.ERROR, translate(I18NTable.Actions, key));
  // The own-key check keeps out names that plain objects inherit: 'constructor' would otherwise
  // yield a function to render. A command that didn't parse, or has no action, gives undefined
  // too.
  const Action =
    command && Object.hasOwn(actions, command.action ?? '') ? actions[command.action!] : undefined;
  // Undefined means that the auth state hasn't arrived yet. Treating it as signed out would answer
  // commandNoAuthError too early, and that first answer would stand.
  const isKnown = authState !== undefined;
  const isAuthorized = authState === AuthStateEnum.Authorized;

  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them ends the command once
  useEffect(() => {
    if (!Action) {
      // What people write in a note is in the command.
      logger.error('CommandManager: no such command', command?.action ?? '');
      onError('commandInternalError');
    } else if (isKnown && !isAuthorized) onError('commandNoAuthError');
  }, [Action, isKnown, isAuthorized]);
  if (!Action || !isAuthorized) return null;
  return (
    <Action
      unparsedCommand={unparsedCommand ?? ''}
      command={command!}
      onSuccess={(text) => finish(CommandReturnCode.OK, text)}
      onCancel={(text) => finish(CommandReturnCode.CANCEL, text)}
      onError={onError}
    />
  );
});
