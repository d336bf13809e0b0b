import { type ReactNode, useCallback, useEffect, useState } from 'react';
import { Modal, StyleSheet, useWindowDimensions, View } from 'react-native';
import { logger } from '../../../core/logger';
import { gql } from '../../data/client';
import {
  createNotebookMutation,
  defaultNotebookQuery,
  notebookLabelQuery,
  spaceLabelQuery,
} from '../../data/documents';
import { textsOf } from '../../i18n';
import {
  host,
  SettingsRow,
  showAlert,
  TextInputModal,
  ThemeProvider,
  useFontScale,
  useTheme,
  VirtualList,
} from '../../kit';
import { type ActionProps, type Command, containerRecord } from './commands';

const text = textsOf('ShareExtension');

interface Container {
  id: string;
  label: string;
  /** Absent when the widget hasn't said it. */
  isWorkspace?: boolean | undefined;
}

/** Where the command's notes go, or would go if that place is gone; null when the account has none at all. */
async function containerOf({ notebook_guid: id, is_workspace: isWorkspace }: Command) {
  if (id)
    try {
      const label = await (isWorkspace ? spaceLabelQuery : notebookLabelQuery).execute({ id });
      return { id, label, isWorkspace };
    } catch (error) {
      logger.warn('Target notebook or workspace is not found: ', error);
    }
  const notebook = await defaultNotebookQuery.execute();
  return notebook && { ...notebook, isWorkspace: false };
}
const recordOf = ({ id, label, isWorkspace }: Container) => containerRecord(label, id, isWorkspace);

export function VerifyNotebookAction({ command, onSuccess }: ActionProps): null {
  // biome-ignore lint/correctness/useExhaustiveDependencies: one command, one answer
  useEffect(() => {
    containerOf(command).then(
      (found) => onSuccess(found ? recordOf(found) : '{}'),
      (error: unknown) => {
        logger.error('VerifyNotebookAction: notebookVerification: err:', error);
        onSuccess('{}');
      },
    );
  }, []);
  return null;
}

const placesQuery = gql(`{
  NotebookList(sorts: { field: label, order: ASC }) { list { id label inWorkspace CommandPolicy { canCreateNote } } }
}`);
const spacesQuery = gql(`{
  WorkspaceList(sorts: { field: label, order: ASC }) { list { id label CommandPolicy { canCreateNote } } }
}`);
async function writablePlaces(): Promise<Container[]> {
  const [notebooks, spaces] = await Promise.all([placesQuery.execute(), spacesQuery.execute()]);
  const open = <T extends { CommandPolicy: { canCreateNote: boolean } }>(list: readonly T[] | null) =>
    (list ?? []).filter(({ CommandPolicy }) => CommandPolicy.canCreateNote);
  return [
    ...open(notebooks).map(({ id, label }) => ({ id, label, isWorkspace: false })),
    ...open(spaces).map(({ id, label }) => ({ id, label, isWorkspace: true })),
  ];
}

/** The only action that shows something: the places for new notes, over the home screen. */
export const SelectNotebookAction = (props: ActionProps) => (
  <ThemeProvider themeName={host().theme.isDark() ? 'Dark' : 'Light'}>
    <NotebookSelector {...props} />
  </ThemeProvider>
);
function NotebookSelector({ command, onSuccess, onCancel }: ActionProps) {
  const [selected, setSelected] = useState<Container>();
  const [places, setPlaces] = useState<Container[]>([]);
  const [isNaming, setIsNaming] = useState(false);
  const rowHeight = Math.round(50 * Math.max(1, useFontScale()));
  const load = useCallback(() => {
    writablePlaces().then(setPlaces, (error) => logger.error('The notebooks could not be read', error));
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: one command, one answer
  useEffect(() => {
    load();
    containerOf(command).then(
      (found) => setSelected((chosen) => chosen ?? found ?? undefined),
      (error) => logger.error('SelectNotebookAction: Default notebook query failed (Not logged in?):', error),
    );
  }, []);
  const addNotebook = async (notebookName: string) => {
    setIsNaming(false);
    try {
      await createNotebookMutation.execute({ notebookName });
      showAlert('Notice', 'Notebook created');
      load();
    } catch (error) {
      logger.error("Notebook couldn't be created", error);
      showAlert('ERROR', String((error as Error).message));
    }
  };
  return (
    <Panel onClose={() => onCancel('')}>
      <SettingsRow text={text('mainDialogCancel')} onPress={() => onCancel('')} />
      <SettingsRow text={text('notebookAddElement')} onPress={() => setIsNaming(true)} />
      <VirtualList
        data={places}
        keyOf={({ id }) => id}
        rowHeight={rowHeight}
        renderItem={(place) => (
          <SettingsRow
            text={place.label}
            isSelected={place.id === selected?.id}
            onPress={() => {
              setSelected(place);
              onSuccess(recordOf(place));
            }}
          />
        )}
      />
      <TextInputModal
        isVisible={isNaming}
        title={text('notebookAddElement')}
        cancelText={text('mainDialogCancel')}
        submitText={text('mainDialogSave')}
        onSubmitInput={(name) => void addNotebook(name)}
        onCloseDialog={() => setIsNaming(false)}
      />
    </Panel>
  );
}

function Panel({ children, onClose }: { children: ReactNode; onClose(): void }) {
  const { height } = useWindowDimensions();
  const { bgPrimaryColor } = useTheme();
  return (
    <Modal transparent visible onRequestClose={onClose} accessibilityLabel={text('notebookSelectorTitle')}>
      <View style={styles.backdrop}>
        <View style={{ marginTop: height / 10, height: (height * 4) / 5, backgroundColor: bgPrimaryColor }}>
          {children}
        </View>
      </View>
    </Modal>
  );
}
const styles = StyleSheet.create({ backdrop: { flex: 1, backgroundColor: 'rgba(0, 0, 0, 0.5)' } });
