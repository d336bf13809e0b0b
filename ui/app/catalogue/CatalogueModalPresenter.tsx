import { type ComponentType, useContext, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { Colors, corners, ModalPresenterContext, showAlert, space, HalcyonText as Text } from '../../kit';

interface Props {
  // biome-ignore lint/suspicious/noExplicitAny: each modal takes properties of its own
  ModalComponent: ComponentType<any>;
  innerProps?: Readonly<Record<string, unknown>>;
  /** The properties through which the modal asks to be closed. */
  dismissFor?: readonly string[];
  /** False for one that the app's presenter shows; it gets nothing but `dismissModal`. */
  isDirectlyManagedModal?: boolean;
}
/** The stage of a modal: a button that shows it, and a question before it goes. */
export function CatalogueModalPresenter({
  ModalComponent,
  innerProps,
  dismissFor = ['onCancel'],
  isDirectlyManagedModal = true,
}: Props) {
  const [isVisible, setIsVisible] = useState(false);
  const { presentComponentAsModal } = useContext(ModalPresenterContext);
  const confirmClose = () =>
    showAlert('Close modal?', '', [
      { text: 'Continue', style: 'default', onPress: () => setIsVisible(false) },
      { text: 'Cancel', style: 'cancel' },
    ]);
  const closing = Object.fromEntries(dismissFor.map((name) => [name, confirmClose]));
  const show = () => (isDirectlyManagedModal ? setIsVisible(true) : presentComponentAsModal(ModalComponent));
  return (
    <>
      {isDirectlyManagedModal && <ModalComponent {...innerProps} {...closing} visible={isVisible} />}
      <View style={styles.stage}>
        <Pressable role="button" onPress={show} style={styles.button}>
          <Text look="heading" style={styles.text}>
            Show modal
          </Text>
        </Pressable>
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  stage: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  button: {
    minWidth: '50%',
    padding: space.md,
    alignItems: 'center',
    borderRadius: corners.button,
    backgroundColor: Colors.QuilldexGreen,
  },
  text: { color: Colors.White },
});
