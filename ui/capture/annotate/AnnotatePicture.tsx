/*
 * Lets the user draw on a picture, turn, flip or crop it, and writes the result as a picture file.
 * AnnotatePicture opens the file once through the host and shows Opening meanwhile; then
 * DrawingScreen gets the picture and a first sheet from fitted. Buttons computes new sheets from
 * the current one and hands them to change. On saving, the sheet and the picture are written
 * together, and save from useAnnotated brings the file into the note.
 */
import { useEffect, useState } from 'react';
import { toError } from '../../../core/errors';
import type { OpenPicture } from '../../../host/types';
import { filetypeExtension } from '../../data';
import type { Sheets } from '../../editor/attachments/sheet';
import { textsOf } from '../../i18n';
import { HeaderImageButton, host, type Size } from '../../kit';
import { type DrawingActions, DrawingScreen, MoreButton, PICTURE_MARGIN } from '../drawing/DrawingScreen';
import {
  ClearIcon,
  CropIcon,
  FitIcon,
  FitWidthIcon,
  FlipAcrossIcon,
  FlipDownIcon,
  RotateLeftIcon,
  RotateRightIcon,
  SelectAllIcon,
} from '../drawing/icons';
import {
  type Drawn,
  flipAcross,
  flipDown,
  pixelsPerPoint,
  turnLeft,
  turnRight,
} from '../drawing/pictureView';
import { annotationGroups, annotationInk } from './annotationTools';
import { Opening } from './Opening';
import { useAnnotated } from './useAnnotated';

const text = textsOf('Pintle');

/** As large as it can be shown. */
export function fitted({ width, height }: Size, room: Size): Drawn {
  const margins = 2 * PICTURE_MARGIN;
  // The tighter direction decides, so the proportions are kept. If PICTURE_MARGIN were 10, a
  // picture of 760 by 380 in a room of 400 by 800 would get min(380 / 760, 780 / 380) = 0.5, so
  // 380 by 190. There is no upper limit: small pictures are enlarged.
  const scale = Math.min((room.width - margins) / width, (room.height - margins) / height);
  return { width: width * scale, height: height * scale, marks: [] };
}

function Buttons({ drawn, picture, change, crop, show, selectAll, openMenu }: DrawingActions) {
  // Turns a function on sheets into a press handler. The outer call only prepares it; the new
  // sheet is computed on the press, and without a picture nothing changes.
  const with_ = (how: (drawn: Drawn, picture: OpenPicture) => Drawn) => () => {
    if (picture) change(how(drawn, picture));
  };
  // Without marks there is nothing to select or clear, so those two entries are disabled.
  const isBare = !drawn.marks.length;
  const more = () =>
    openMenu([
      {
        key: 'overflow',
        title: null,
        data: [
          {
            key: 'rotateClockwise',
            title: text('rotateClockwise'),
            image: RotateRightIcon,
            onDismissAfterPress: with_(turnRight),
          },
          {
            key: 'rotateCounterClockwise',
            title: text('rotateCounterClockwise'),
            image: RotateLeftIcon,
            onDismissAfterPress: with_(turnLeft),
          },
          {
            key: 'flipHorizontally',
            title: text('flipHorizontally'),
            image: FlipAcrossIcon,
            onDismissAfterPress: with_(flipAcross),
          },
          {
            key: 'flipVertically',
            title: text('flipVertically'),
            image: FlipDownIcon,
            isDivider: true,
            onDismissAfterPress: with_(flipDown),
          },
          {
            key: 'fitInWindow',
            title: text('fitInWindow'),
            image: FitIcon,
            onDismissAfterPress: () => show('fit'),
          },
          {
            key: 'fitPageWidth',
            title: text('fitPageWidth'),
            image: FitWidthIcon,
            isDivider: true,
            onDismissAfterPress: () => show('width'),
          },
          {
            key: 'selectAllAnnotations',
            title: text('selectAllAnnotations'),
            image: SelectAllIcon,
            isDisabled: isBare,
            onDismissAfterPress: selectAll,
          },
          {
            key: 'clearAnnotations',
            title: text('clearAnnotations'),
            image: ClearIcon,
            isDisabled: isBare,
            // Hands over the marks alone, not a whole sheet as the turns and flips do.
            onDismissAfterPress: () => change({ marks: [] }),
          },
        ],
      },
    ]);
  return (
    <>
      <HeaderImageButton
        isRepeatable
        image={RotateLeftIcon}
        accessibilityLabel={text('rotateCounterClockwise')}
        onPress={with_(turnLeft)}
      />
      <HeaderImageButton image={CropIcon} accessibilityLabel={text('crop')} onPress={crop} />
      <MoreButton label={text('annotationOptions')} onPress={more} />
    </>
  );
}

export function AnnotatePicture() {
  const { path, resource, drawnOn, save, leave, tellBroken, dropEmpty } = useAnnotated('image');
  // These stand in when the resource lacks a name or type. The type matters beyond display: it is
  // the one asked for when the drawing is written.
  const { filename = 'Picture.png', mime = 'image/png' } = resource;
  const [picture, setPicture] = useState<OpenPicture>();
  // biome-ignore lint/correctness/useExhaustiveDependencies: there is one picture as long as the screen lives
  useEffect(() => {
    // Covers leaving while the file is still being opened. The cleanup then finds no picture to
    // close, so open() closes it on arrival; otherwise the cleanup does. Either way it isn't put
    // into the state of a screen that is gone.
    let isOver = false;
    let opened: OpenPicture | undefined;
    const open = async () => {
      opened = await host().drawing.openPicture(await host().files.getFile(path));
      if (isOver) opened.close();
      else setPicture(opened);
    };
    open().catch((error) => {
      // Once the screen is left, a failure is dropped, so no alert appears over another screen.
      if (!isOver) tellBroken(toError(error));
    });
    return () => {
      isOver = true;
      opened?.close();
    };
  }, []);

  const write = async (sheets: Sheets) => {
    // A picture has one sheet, under key 0. The picture itself is there, because this function is
    // only handed to DrawingScreen once it is loaded.
    const drawn = sheets.get(0)!;
    const scale = pixelsPerPoint(drawn, picture!);
    const written = await host().drawing.write({ ...drawn, picture }, { scale, mime });
    // The host may write another type than the one asked for, and the name has to follow. From
    // "plan.v2.heic" only ".heic" is cut off, then the extension of the written type is added. A
    // name without an extension just gets one.
    const hasOtherType = written.mime !== mime;
    return save(
      written,
      hasOtherType ? filename.replace(/\.\w+$/, '') + filetypeExtension(written.mime) : filename,
    );
  };
  return picture ? (
    <DrawingScreen
      {...annotationInk}
      title={filename}
      groups={annotationGroups()}
      blankOf={(_, room) => fitted(picture, room)}
      pictureOf={() => picture}
      drawnOn={drawnOn}
      discardMessage={text('discardChangesMessage')}
      buttons={(actions) => <Buttons {...actions} />}
      save={write}
      onGiveUp={dropEmpty}
    />
  ) : (
    <Opening title={filename} onLeave={leave} />
  );
}
