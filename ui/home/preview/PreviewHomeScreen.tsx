import { useBar } from '../../app/shell/useBar';
import { textsOf } from '../../i18n';
import { useNavigation } from '../../kit';
import { HomeScrollViewWrapper } from '../frame/HomeScrollViewWrapper';

/** Shows how Home will look. It can be scrolled, but not used. */
export function PreviewHomeScreen() {
  useBar({ title: textsOf('Home')('preview'), leading: 'close' });
  const { getParam } = useNavigation<'PreviewHomeStack'>();
  return (
    <HomeScrollViewWrapper
      enabledWidgets={getParam('widgets', [])}
      background={getParam('background') ?? null}
      isLoading={false}
    />
  );
}
