import { View } from 'react-native';
import { createLogger } from '../../../core/logger';
import type { Screen, ScreenPropsAndNavigation } from '../../app/navigation/routes';
import { textsOf } from '../../i18n';
import {
  DoneButton,
  defaultHeaderComponents,
  HeaderButtonsContainer,
  HeaderTitle,
  host,
  ShareButton,
  useNavigation,
  useTheme,
} from '../../kit';

const text = textsOf('NoteEditor');
const logger = createLogger('editor');
const onError = (error: Error) => logger.error('PDF Viewer error:', error);

export const PDFViewerScreen: Screen = () => {
  const navigation = useNavigation<'PDFViewerStack'>();
  const { bgPrimaryColor } = useTheme();
  const { PDFView } = host();
  const filename = navigation.getParam('filename', '');
  return (
    <View style={{ flex: 1, backgroundColor: bgPrimaryColor }}>
      {PDFView ? <PDFView title={filename} path={navigation.getParam('path', '')} onError={onError} /> : null}
    </View>
  );
};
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
