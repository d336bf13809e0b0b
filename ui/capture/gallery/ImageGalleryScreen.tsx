/*
 * Shows the images of a note with buttons to find, draw on or delete the current one. The
 * navigation parameters supply the images and the functions that act on the note; the actions
 * first call `select`, so that the note knows which image is meant. `ImageGallery` reports
 * movement and rest, and a button pressed in between waits until `stopAt` knows the image. The
 * list is kept as state, because an image that was drawn on is replaced in it.
 */
import { useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { logAndDiscardError } from '../../../core/logger';
import type { GalleryItem } from '../../../pages/editor/protocol';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import { canAnnotate } from '../../editor/attachments/fileActions';
import { AnnotateIcon } from '../../editor/bars/icons';
import { textsOf } from '../../i18n';
import {
  HeaderImageButton,
  NoteIcon,
  space,
  TrashIcon,
  useBackHandler,
  useNavigation,
  useSafeAreaInsets,
  useScreenTitleID,
  useTheme,
} from '../../kit';
import { ImageGallery } from './ImageGallery';
import { ImageGalleryNav } from './ImageGalleryNav';
import { Pill } from './Pill';

const text = textsOf('NoteEditor');

/** The images of a note, one at a time. */
export const ImageGalleryScreen: Screen = () => {
  useBar(null);
  const navigation = useNavigation<'ImageGalleryStack'>();
  const { noteEditor } = useTheme();
  const insets = useSafeAreaInsets();
  const [items, setItems] = useState(() => navigation.getParam('items', []));
  const [currentIndex, setCurrentIndex] = useState(navigation.getParam('startIndex', 0));
  const current = items[currentIndex];
  // Wraps around at both ends: with 5 images, -1 becomes 4 and 5 becomes 0.
  const show = (index: number) => setCurrentIndex((index + items.length) % items.length);

  const close = () => {
    navigation.pop();
    navigation.getParam('onClose')?.();
  };
  // Going back takes the same way as the close button, so `onClose` is called in both cases.
  useBackHandler(true, close);

  const remove = navigation.getParam('delete');
  // The same image may stand in a note several times, so its hash isn't enough. `place` counts the
  // equal ones before it, leaving out parts: with hashes A, B, A, index 2 gets place 1.
  const select = async (index: number) => {
    const { hash, reference } = items[index]!.resource;
    const isEqual = ({ resource, isPart }: GalleryItem) => resource.hash === hash && !isPart;
    const place = items.slice(0, index).filter(isEqual).length;
    return navigation.getParam('select')?.({ ...(hash && { hash }), ...(reference && { reference }), place });
  };
  const deleteResource = async (index: number) => {
    // What is deleted is the selection, so nothing is removed unless `select` reports success. The
    // gallery closes in either case.
    if (await select(index)) remove?.();
    close();
  };

  const showInNote = async (index: number) => {
    await select(index);
    close();
  };
  const [isEnlarged, setEnlarged] = useState(false);
  // Without bars, the close button remains, since `ImageGalleryNav` then gets 1 as the number of
  // items.
  const [hasBars, setBars] = useState(true);

  const manager = navigation.getParam('resourceManager');
  const annotate = navigation.getParam('annotate');
  const drawOn = async (index: number) => {
    const item = items[index]!;
    const { resource, naturalWidth, naturalHeight } = item;
    // Falsy if the type can't be drawn on, there is no URL, or no id is found for it; then nothing
    // happens, and the selection stays as it was.
    const id = canAnnotate(resource.mime) && resource.url && (await manager?.resourceIdForURL(resource.url));
    if (!id) return;
    await select(index);
    // The callback gets the ids of the old and the new attachment. The note is updated first, then
    // the gallery loads the new resource to show it.
    await annotate?.(resource, id, async (oldID, newID, reference, flagName) => {
      await navigation.getParam('update')?.(oldID, newID, reference, flagName);
      const next = await manager?.ceResource(newID, true);
      if (!next) return;
      const drawnOn: GalleryItem = {
        resource: { ...next, ...(reference && { reference }), ...(flagName && { [flagName]: true }) },
        naturalWidth: next.width || naturalWidth,
        naturalHeight: next.height || naturalHeight,
      };
      // Compared by identity, so another copy of the same image in the list stays unchanged.
      setItems((all) => all.map((one) => (one === item ? drawnOn : one)));
    });
  };

  // A ref, since it changes with each scroll event and nothing that is drawn depends on it.
  const isMoving = useRef(false);
  /** Pressed while the images move. It is meant for the one at which they stop. */
  const pressed = useRef<(index: number) => void>(undefined);
  // While the images move, only the last press is kept. A failing action is logged with its own
  // message.
  const press = (action: (index: number) => Promise<void>, failure: string) => () => {
    const begin = (index: number) => void logAndDiscardError(action(index), failure);
    if (isMoving.current) pressed.current = begin;
    else begin(currentIndex);
  };
  const stopAt = (index: number) => {
    isMoving.current = false;
    setCurrentIndex(index);
    // The index is passed on because `currentIndex` still has its old value here. A part has no
    // such buttons, so a waiting press is dropped there.
    if (!items[index]?.isPart) pressed.current?.(index);
    pressed.current = undefined;
  };
  return (
    <View
      id={useScreenTitleID()}
      aria-label={current?.resource.filename}
      style={[styles.screen, { backgroundColor: noteEditor.backgroundColor }]}
    >
      <ImageGallery
        images={items}
        currentIndex={currentIndex}
        onMove={() => {
          isMoving.current = true;
        }}
        onPageSelected={stopAt}
        onTap={() => isEnlarged && setBars(!hasBars)}
        onEnlarged={(isNear) => {
          // Zooming may report the same state repeatedly. Without this check, bars that a tap has
          // brought back over an enlarged image would vanish again.
          if (isNear === isEnlarged) return;
          setEnlarged(isNear);
          setBars(!isNear);
        }}
      />
      <ImageGalleryNav
        currentIndex={currentIndex}
        numItems={hasBars ? items.length : 1}
        goPrevious={() => show(currentIndex - 1)}
        goNext={() => show(currentIndex + 1)}
        close={close}
      />
      {current && hasBars && remove && !current.isPart ? (
        <View style={[styles.actions, { paddingBottom: insets.bottom + space.md }]}>
          <Pill>
            <HeaderImageButton
              image={NoteIcon}
              accessibilityLabel={text('imageGalleryShowInNote')}
              onPress={press(showInNote, 'The image can’t be shown in its note')}
            />
            {annotate && canAnnotate(current.resource.mime) ? (
              <HeaderImageButton
                image={AnnotateIcon}
                accessibilityLabel={text('objectBarAnnotateImage')}
                onPress={press(drawOn, 'The image can’t be drawn on')}
              />
            ) : null}
            <HeaderImageButton
              image={TrashIcon}
              accessibilityLabel={text('objectBarDeleteImage')}
              onPress={press(deleteResource, 'The image can’t be deleted')}
            />
          </Pill>
        </View>
      ) : null}
    </View>
  );
};

/**
 * The row of actions spans the whole width, but only its pill takes touches; the rest go to the
 * image.
 */
const styles = StyleSheet.create({
  screen: { flex: 1 },
  actions: {
    position: 'absolute',
    start: 0,
    end: 0,
    bottom: 0,
    flexDirection: 'row',
    justifyContent: 'center',
    pointerEvents: 'box-none',
  },
});
