/*
 * Lists the stacks as a single choice, with a row for a new stack on top, and puts a notebook into
 * the chosen one. The stack that the notebook is in is read once and preselected, while the list
 * itself stays subscribed. Tapping a row only changes the selection; Done sends it through
 * addToStack and then closes the screens. The row for a new stack leads to the naming screen
 * instead, which does its own work.
 */
import { useEffect, useState } from 'react';
import { View } from 'react-native';
import { createLogger } from '../../../../core/logger';
import type { Screen } from '../../../app/navigation/routes';
import { useBar } from '../../../app/shell/useBar';
import {
  addNotebooktoStackMutation,
  getStackName,
  notebookLabelQuery,
  notebookStackQuery,
  stacksQuery,
  useIsLate,
  useSubscription,
} from '../../../data';
import { I18NTable, translate } from '../../../i18n';
import {
  CheckIcon,
  EmptyStateContent,
  PlaceRow,
  PlusIcon,
  StackIcon,
  useNavigation,
  usePlaceRowHeight,
  useTheme,
  VirtualList,
} from '../../../kit';
import { tellOf } from '../../options';
import { StackOperations } from './operations';
import { StackCreationNavigationButton } from './StackCreationNavigationButton';

const logger = createLogger('ui');

const StackCreationCell = ({ onPress }: { onPress(): void }) => (
  <PlaceRow
    Icon={PlusIcon}
    label={translate(I18NTable.Actions, 'newStackTitle')}
    tint={useTheme().list.creationTitleColor}
    onPress={onPress}
  />
);

interface StackCellProps {
  id: string;
  isSelected: boolean;
  isLast: boolean;
  onPress(): void;
}
function StackCell({ id, isSelected, isLast, onPress }: StackCellProps) {
  const { selectionColor } = useTheme();
  return (
    <PlaceRow
      Icon={isSelected ? CheckIcon : StackIcon}
      label={getStackName(id)}
      tint={isSelected ? selectionColor : undefined}
      divider={isLast ? 'none' : 'label'}
      isSelected={isSelected}
      onPress={onPress}
    />
  );
}

/**
 * The whole id goes to the server as stackName, whereas the toast and the log use the name taken
 * from it. Errors of the mutation reach the caller, so the toast appears only after success.
 */
async function addToStack(notebookID: string, stackID: string): Promise<void> {
  await addNotebooktoStackMutation.execute({ stackName: stackID, notebookId: notebookID });
  // Needed just for the log. A label that can't be read must not make a completed change look like
  // a failed one.
  const label = await notebookLabelQuery.execute({ id: notebookID }).catch(() => undefined);
  const name = getStackName(stackID);
  logger.info('Added notebook to stack:', stackID, name.trim(), ':', `|${notebookID}|:`, label);
  tellOf(name, (stack_name) => translate(I18NTable.Actions, 'addedToStack', { stack_name }));
}

/** Puts a notebook into a stack that exists, or leads to a new one. */
export const StackSelectionView: Screen = () => {
  const navigation = useNavigation<'StackSelectionStack'>();
  const notebookID = navigation.getParam('id');
  const { bgPrimaryColor } = useTheme();
  const height = usePlaceRowHeight();
  const { data: stacks, error } = useSubscription(stacksQuery);
  const isLate = useIsLate();
  const [selected, setSelected] = useState<string>();
  // The user may tap a row before this answer arrives, so a choice already made wins over it. A
  // notebook without a stack gives null, which becomes undefined and leaves nothing selected.
  useEffect(() => {
    notebookStackQuery.execute({ id: notebookID }).then(
      (stackID) => setSelected((chosen) => chosen ?? stackID ?? undefined),
      (failure) => logger.error('Failed to get stack membership', failure),
    );
  }, [notebookID]);

  // The screens close only after the change went through; after an error this one remains, with
  // its selection, for another try.
  const finish = async () => {
    if (!selected) return;
    try {
      await addToStack(notebookID, selected);
      // Closes everything that lies over the main screens.
      (navigation.getParent() ?? navigation).popToTop();
    } catch (failure) {
      logger.error('Error adding notebook to stack:', selected, '->', failure);
    }
  };
  useBar({
    title: translate(I18NTable.Actions, 'moveToStackTitle'),
    leading: 'cancel',
    buttons: <StackCreationNavigationButton disableSave={!selected} onPress={() => void finish()} />,
  });

  // The notebook's id travels as containerID, which the naming screen reads as the notebook to put
  // into the new stack. The empty original name makes its field start empty.
  const createStack = () =>
    navigation.navigate('StackCreationStack', {
      isBackButtonVisible: true,
      containerID: notebookID,
      originalStackName: '',
      mode: StackOperations.Create,
    });
  // Before the stacks arrive the screen stays blank, and a message appears only on an error or
  // when loading takes long. In the list an empty id stands for the creation row at index 0, which
  // shifts the stacks by one: with two stacks there are three rows, and the last has index 2, the
  // number of stacks. Tapping the selected stack clears the choice and so switches Done off.
  return (
    <View style={{ flex: 1, backgroundColor: bgPrimaryColor }}>
      {!stacks ? (
        (error || isLate) && (
          <EmptyStateContent mainText={translate(I18NTable.Alert, error ? 'error' : 'Loading')} />
        )
      ) : (
        <VirtualList
          data={['', ...stacks.map(({ id }) => id)]}
          keyOf={(id) => id}
          rowHeight={height}
          renderItem={(id, index) =>
            id ? (
              <StackCell
                id={id}
                isSelected={id === selected}
                isLast={index === stacks.length}
                onPress={() => setSelected(id === selected ? undefined : id)}
              />
            ) : (
              <StackCreationCell onPress={createStack} />
            )
          }
        />
      )}
    </View>
  );
};
