import type { Screen } from '../../app/navigation/routes';
import { useNavigation } from '../../kit';
import { AnnotatePdf } from './AnnotatePdf';
import { AnnotatePicture } from './AnnotatePicture';

/** A picture or PDF of a note, with what is drawn on it. */
export const AnnotateScreen: Screen = () => {
  const isPdf = useNavigation<'AnnotateStack'>().getParam('resource').mime === 'application/pdf';
  return isPdf ? <AnnotatePdf /> : <AnnotatePicture />;
};
AnnotateScreen.navigationOptions = { header: null };
