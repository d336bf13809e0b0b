import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import { textsOf } from '../../i18n';
import { DoneButton, HalcyonText, host, ShareButton, space, useNavigation, useTheme } from '../../kit';
import { PDFPages } from './PDFPages';
import { pageMargin } from './pageLayout';
import { useOpenPdf } from './useOpenPdf';

const text = textsOf('NoteEditor');

export const PDFViewerScreen: Screen = () => {
  const navigation = useNavigation<'PDFViewerStack'>();
  const { pageGroundColor } = useTheme().pdf;
  const filename = navigation.getParam('filename', '');
  const [isBroken, setBroken] = useState(false);
  const { pdf, prompt } = useOpenPdf({
    path: navigation.getParam('path', ''),
    onGiveUp: () => navigation.pop(),
    onError: () => setBroken(true),
  });
  const share = navigation.getParam('share');
  useBar({
    title: filename,
    leading: <DoneButton onPress={() => navigation.pop()} />,
    buttons:
      share && host().shareSheet.isAvailable ? (
        <ShareButton accessibilityLabel={text('objectBarShareExportMore')} disabled={!pdf} onPress={share} />
      ) : null,
  });
  return (
    <View style={[styles.screen, { backgroundColor: pageGroundColor }]}>
      {pdf ? <PDFPages pdf={pdf} title={filename} /> : isBroken ? null : <View style={styles.blankPage} />}
      {isBroken ? (
        <View style={styles.message}>
          <HalcyonText look="body">{text('pdfViewerDamaged')}</HalcyonText>
        </View>
      ) : null}
      {prompt}
    </View>
  );
};
const styles = StyleSheet.create({
  screen: { flex: 1 },
  /** Stands where the first page will be. */
  blankPage: { margin: pageMargin, aspectRatio: 210 / 297, backgroundColor: 'white' },
  message: { flex: 1, justifyContent: 'center', alignItems: 'center', padding: space.xl },
});
