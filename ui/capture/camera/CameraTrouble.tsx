/*
 * Finds out why the camera shows nothing and puts the reason on the screen, with a button to try
 * again where that can help. The status is read once after mounting and picks a title and a
 * message from a table. Pressing the button makes the parent bring back the camera, so a further
 * failure mounts this anew and reads the status again.
 */
import { useEffect, useState } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import type { PermissionStatus } from '../../../host/types';
import { I18NTable, textsOf, translate } from '../../i18n';
import { CameraIcon, CtaButton, fonts, HalcyonText, host, isAndroid, space, useTheme } from '../../kit';

const text = textsOf('Camera');

/** Says why there is nothing to see, and what helps. */
export function CameraTrouble({ onRetry }: { onRetry(): void }) {
  const { textColor } = useTheme().camera;
  const [status, setStatus] = useState<PermissionStatus>();
  // A missing camera view is ruled out first, since no permission would help then. If the check
  // itself fails, the status becomes granted, which gives the general message and still offers
  // another try.
  useEffect(() => {
    const { permissions, CameraView } = host();
    if (!CameraView) setStatus('unavailable');
    else permissions.check('camera').then(setStatus, () => setStatus('granted'));
  }, []);
  // Nothing is drawn until the status is known, so no wrong reason flashes up.
  if (!status) return null;

  const [title, message] = reasons[status]();
  return (
    <ScrollView contentContainerStyle={styles.column}>
      <CameraIcon size={48} color={textColor} />
      <HalcyonText
        role="heading"
        look="name"
        style={[fonts.main.semiBold, styles.centred, { color: textColor }]}
      >
        {title}
      </HalcyonText>
      <HalcyonText look="body" style={[styles.centred, { color: textColor }]}>
        {message}
      </HalcyonText>
      {status === 'unavailable' ? null : (
        <CtaButton
          text={translate(I18NTable.Alert, 'alertTryAgainButton')}
          onPress={onRetry}
          style={styles.button}
        />
      )}
    </ScrollView>
  );
}

const noAccess = textsOf('HalcyonPermission');
/**
 * Functions, so the texts are looked up when they are shown and not when the module loads. The
 * Record type demands an entry for each status.
 */
const reasons: Record<PermissionStatus, () => [title: string, message: string]> = {
  unavailable: () => [text('cameraMissingTitle'), text('cameraMissingMessage')],
  denied: () => [text('cameraPermissionDialogTitle'), text('cameraPermissionDialogMessage')],
  blocked: () => {
    // Becomes part of the text key, as in quilldexDoesNotHaveAccessAndroidCameraFeatureTitle, so
    // the spelling must match the keys exactly.
    const os = isAndroid() ? 'Android' : 'IOS';
    return [
      noAccess(`quilldexDoesNotHaveAccess${os}CameraFeatureTitle`),
      noAccess(`quilldexDoesNotHaveAccess${os}CameraFeatureMessage`),
    ];
  },
  // Access is there but the camera failed all the same, so the message doesn't speak of
  // permission.
  granted: () => [text('cameraFailedTitle'), text('cameraFailedMessage')],
};

const styles = StyleSheet.create({
  column: {
    flexGrow: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.md,
    paddingHorizontal: space.xxl,
  },
  centred: { textAlign: 'center' },
  button: { marginTop: space.md },
});
