import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { Screen, ScreenPropsAndNavigation } from '../../app/navigation/routes';
import { textsOf } from '../../i18n';
import {
  DoneButton,
  defaultHeaderComponents,
  HalcyonText,
  HeaderButtonsContainer,
  HeaderTitle,
  host,
  ShareButton,
  space,
  useNavigation,
  useTheme,
} from '../../kit';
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
PDFViewerScreen.navigationOptions = ({ navigation, screenProps }: ScreenPropsAndNavigation) => {
  const share = navigation.getParam<() => void>('share');
  return {
    ...defaultHeaderComponents(navigation, { theme: screenProps.halcyonTheme }),
    headerTitle: <HeaderTitle title={navigation.getParam('filename', '')} hasLeftButton />,
    headerLeft: () => (
      <HeaderButtonsContainer>
        <DoneButton onPress={() => navigation.pop()} />
      </HeaderButtonsContainer>
    ),
    ...(share &&
      host().shareSheet.isAvailable && {
        headerRight: () => (
          <HeaderButtonsContainer>
            <ShareButton accessibilityLabel={text('objectBarShareExportMore')} onPress={share} />
          </HeaderButtonsContainer>
        ),
      }),
  };
};
