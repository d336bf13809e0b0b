/*
 * Opens a PDF by its path, if need be after its download has ended, and shows its pages below a
 * bar with buttons for closing and sharing. `useOpenPdf` yields the file or reports an error, and
 * the screen moves from a placeholder to either the pages or a message. Two flags keep apart that
 * opening failed and why.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { NetworkFailure } from '../../../host/types';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import { textsOf } from '../../i18n';
import {
  DoneButton,
  HalcyonText,
  HeaderButtonsContainer,
  host,
  ShareButton,
  space,
  useKeptPress,
  useNavigation,
  useTheme,
} from '../../kit';
import { PageOnItsWay } from './PageOnItsWay';
import { PDFPages } from './PDFPages';
import { useOpenPdf } from './useOpenPdf';

const text = textsOf('NoteEditor');

export const PDFViewerScreen: Screen = () => {
  const navigation = useNavigation<'PDFViewerStack'>();
  const { pageGroundColor } = useTheme().pdf;
  const filename = navigation.getParam('filename', '');
  const arrival = navigation.getParam('arrival');
  const [isBroken, setBroken] = useState(false);
  const [isMissing, setMissing] = useState(false);
  // Remembers that the download failed, which decides the wording. It shows nothing by itself: the
  // message waits for `isBroken`.
  useEffect(() => {
    arrival?.end.catch(() => setMissing(true));
  }, [arrival]);
  const { pdf, prompt } = useOpenPdf({
    path: navigation.getParam('path', ''),
    arrival: arrival?.end,
    onGiveUp: () => navigation.pop(),
    onError(error) {
      // Opening can fail for want of the network even if the file is here, and then the file
      // mustn't be called damaged.
      if (error instanceof NetworkFailure) setMissing(true);
      setBroken(true);
    },
  });
  const share = navigation.getParam('share');
  // Sharing depends on the open file, yet the button can be pressed before that. While such a
  // press is due, the button is disabled.
  const [press, isShareDue] = useKeptPress(pdf !== undefined, () => share?.());
  useBar({
    title: filename,
    leading: (
      <HeaderButtonsContainer>
        <DoneButton onPress={() => navigation.pop()} />
      </HeaderButtonsContainer>
    ),
    buttons:
      share && host().shareSheet.isAvailable ? (
        <ShareButton
          accessibilityLabel={text('objectBarShareExportMore')}
          disabled={isBroken || isShareDue}
          onPress={press}
        />
      ) : null,
  });
  // An open file comes first, then the error. The placeholder is left for the time when there is
  // neither.
  return (
    <View style={[styles.screen, { backgroundColor: pageGroundColor }]}>
      {pdf ? <PDFPages pdf={pdf} title={filename} /> : isBroken ? null : <PageOnItsWay url={arrival?.url} />}
      {isBroken ? (
        <View style={styles.message}>
          <HalcyonText look="body">
            {isMissing ? text('downloadErrorMessage') : text('pdfViewerDamaged')}
          </HalcyonText>
        </View>
      ) : null}
      {prompt}
    </View>
  );
};
const styles = StyleSheet.create({
  screen: { flex: 1 },
  message: { flex: 1, justifyContent: 'center', alignItems: 'center', padding: space.xl },
});
