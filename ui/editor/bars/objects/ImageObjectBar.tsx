/*
 * Draws the buttons for a picture or a drawing and reports each tap to the bar's owner through
 * emitItem. The first button depends on whether the picture is a drawing, the gallery button is
 * optional, and download and overflow close the row. One onPress serves them all, so the kind
 * passed by ObjectBarView is what tells the taps apart.
 */
import { onFirstTap } from '../../../base/taps';
import { textsOf } from '../../../i18n';
import { DownloadIcon, GalleryIcon, OverflowIcon, SketchIcon } from '../../../kit';
import { emitItem } from '../events';
import { AnnotateIcon } from '../icons';
import { ImageObjectBarItemKind as Kind } from '../kinds';
import { type ObjectBarItem, ObjectBarView } from './ObjectBarView';

const text = textsOf('NoteEditor');
interface ImageObjectBarProps {
  owner: string;
  /** A drawing made by hand. */
  isInk?: boolean;
  canSketch?: boolean;
  canAnnotate?: boolean;
  /** The picture can't be used yet. */
  disabled?: boolean;
  /** Goes along with each tap. */
  currentItemIndex?: number;
  canOpenImageInGallery?: boolean;
}
export function ImageObjectBar(props: ImageObjectBarProps) {
  const { owner, isInk, canSketch, canAnnotate, disabled, currentItemIndex, canOpenImageInGallery } = props;
  // The index is the one of the current render and may be undefined. The touch position that
  // ObjectBarView also passes isn't forwarded.
  const onPress = onFirstTap((kind: string) => emitItem(owner, { kind, currentItemIndex }));
  // The first button follows canSketch or canAnnotate rather than disabled, so leaving the
  // matching flag out greys it.
  const items: ObjectBarItem[] = [
    isInk
      ? {
          identifier: Kind.Ink,
          onPress,
          image: SketchIcon,
          label: text('objectBarEditSketch'),
          disabled: !canSketch,
        }
      : {
          identifier: Kind.Annotate,
          onPress,
          image: AnnotateIcon,
          label: text('objectBarAnnotateImage'),
          disabled: !canAnnotate,
        },
  ];
  if (canOpenImageInGallery)
    items.push({
      identifier: Kind.Gallery,
      onPress,
      image: GalleryIcon,
      label: text('noteEditorViewImage'),
      disabled,
    });
  items.push(
    {
      identifier: Kind.Download,
      onPress,
      image: DownloadIcon,
      label: text('objectBarDownloadAttachment'),
      disabled,
    },
    { identifier: Kind.Overflow, onPress, image: OverflowIcon, label: text('objectBarMore'), disabled },
  );
  return <ObjectBarView barItems={items} />;
}
