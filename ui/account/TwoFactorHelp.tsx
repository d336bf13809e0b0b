import { useEffect, useRef, useState } from 'react';
import { targetUrlCreateMutation } from '../data';
import { host, WebView } from '../kit';
import { alertNoConnection } from './alerts';
import { logger } from './logger';
import { ServicePage } from './ServicePage';
import { text } from './texts';

const PAGE = 'TwoStepHelp.action';

interface Props {
  visible: boolean;
  serviceHost: string;
  secondFactorTempToken: string;
  onClose(): void;
}

/** The service's own page on how to get a code; it knows the person by the half of the sign-in that is done. */
export function TwoFactorHelp({ visible, serviceHost, secondFactorTempToken, onClose }: Props) {
  const [address, setAddress] = useState<string>();

  useEffect(() => {
    let isCurrent = true;
    targetUrlCreateMutation
      .execute({
        url: PAGE,
        utm_medium: 'login',
        host: serviceHost,
        ...(secondFactorTempToken && { two_factor_token: secondFactorTempToken }),
      })
      .then((url) => {
        if (!isCurrent) return;
        setAddress(url);
        return host().cookies.setFromResponse(url, `tf_auth="${new URL(url).searchParams.get('auth')}"`);
      })
      .catch((error) => logger.warn('TwoFactorHelp ', error));
    return () => {
      isCurrent = false;
    };
  }, [serviceHost, secondFactorTempToken]);

  return (
    <ServicePage visible={visible} title={text('helpTitle')} onClose={onClose}>
      {address && <HelpPage address={address} onClose={onClose} />}
    </ServicePage>
  );
}

/** Whatever leads elsewhere closes the help. */
function HelpPage({ address, onClose }: { address: string; onClose(): void }) {
  const wasReached = useRef(false);
  return (
    <WebView
      title={text('helpTitle')}
      uri={address}
      onNavigation={(current) => {
        if (current.includes(PAGE)) wasReached.current = true;
        else onClose();
      }}
      onError={() => {
        onClose();
        if (!wasReached.current) alertNoConnection();
      }}
    />
  );
}
