import { mimeClassification, ResourceClassification } from '../../../qdml';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import { useNavigation } from '../../kit';
import { AnnotatePdf } from './AnnotatePdf';
import { AnnotatePicture } from './AnnotatePicture';

/** A picture or PDF of a note, with what is drawn on it. */
export const AnnotateScreen: Screen = () => {
  useBar(null);
  const isPdf =
    mimeClassification(useNavigation<'AnnotateStack'>().getParam('resource').mime) ===
    ResourceClassification.PDF;
  return isPdf ? <AnnotatePdf /> : <AnnotatePicture />;
};
