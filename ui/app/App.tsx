import { useCallback, useEffect, useMemo, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { createLogger } from '../../core/logger';
import { authStateQuery } from '../account/documents';
import { SignIn } from '../account/SignIn';
import { gql, useSubscription } from '../data/client';
import { loadEditorPage, NoteEditor } from '../editor/NoteEditor';
import { NoteEditorManager, NoteEditorManagerContext } from '../editor/NoteEditorManager';
import { I18NTable, translate } from '../i18n';
import {
  AlertContainer,
  CtaButton,
  FontScaleProvider,
  fonts,
  HalcyonText,
  host,
  ModalContainer,
  ModalPresenterProvider,
  OrbletContainer,
  OrbletProvider,
  SafeAreaProvider,
  setForceDownload,
  ThemeProvider,
  ToastPresenter,
  ToastProvider,
  TooltipContainer,
  TooltipProvider,
  TraitCollectionProvider,
  useTheme,
} from '../kit';
import { NoteListScreen } from '../notes/NoteListScreen';
import { type StartState, startDataLayer } from './start';

const logger = createLogger('AppInit');
const forceDownSyncMutation = gql<boolean>(
  'mutation { ForceDownsync(wait: true, flushMutations: true) { success } }',
);
setForceDownload(() => forceDownSyncMutation.execute());
const checkForNewsMutation = gql<boolean>('mutation { ForceDownsync(wait: false) { success } }');
const progressQuery = gql<number | null>('{ SyncState { progressPercent } }');

/** A line of text, and what can be done about it. */
function Notice({ text, action, onPress }: { text: string; action?: string; onPress?: () => void }) {
  const { textColor } = useTheme();
  return (
    <View style={styles.notice}>
      <HalcyonText role="status" style={[fonts.main.regular, styles.noticeText, { color: textColor }]}>
        {text}
      </HalcyonText>
      {action && onPress ? <CtaButton text={action} onPress={onPress} /> : null}
    </View>
  );
}

type Place = { noteID?: string } | null;
function Signed() {
  const { data: progress } = useSubscription(progressQuery);
  const [place, setPlace] = useState<Place>(null);
  const manager = useMemo(() => new NoteEditorManager(), []);
  useEffect(
    () => () => {
      manager
        .destructor()
        .catch((error) => logger.error('Failed to destroy NoteEditorManager on unmount', error));
    },
    [manager],
  );
  const isReady = progress === 100;
  // What changed elsewhere while the app was out of sight comes at once.
  useEffect(() => {
    let wasAway = false;
    return host().appState.onChange((state) => {
      if (state === 'active' && wasAway)
        checkForNewsMutation.execute().catch((error) => logger.warn('Could not look for news', error));
      wasAway = state === 'background' || (wasAway && state !== 'active');
    });
  }, []);
  useEffect(() => {
    if (!isReady) return;
    // The first note opens faster when the page is here already.
    const timer = setTimeout(() => void loadEditorPage().catch(() => {}), 1500);
    return () => clearTimeout(timer);
  }, [isReady]);
  const open = useCallback((noteID: string) => setPlace({ noteID }), []);
  const create = useCallback(() => setPlace({}), []);
  const close = useCallback(() => setPlace(null), []);
  if (!isReady) {
    const syncProgress = Math.round(progress ?? 0);
    return <Notice text={translate(I18NTable.LoadingScreen, 'loadingPercentageText', { syncProgress })} />;
  }
  return (
    <NoteEditorManagerContext.Provider value={manager}>
      <View style={[styles.fill, place && styles.covered]} aria-hidden={place !== null}>
        <NoteListScreen onOpen={open} onNewNote={create} />
      </View>
      {place ? <NoteEditor key={place.noteID ?? 'new'} noteID={place.noteID} onClose={close} /> : null}
    </NoteEditorManagerContext.Provider>
  );
}

function Screens() {
  const { bgPrimaryColor } = useTheme();
  const [state, setState] = useState<StartState>('starting');
  const start = useCallback(async (isTakingOver: boolean) => {
    setState(await startDataLayer(host(), isTakingOver, () => setState('elsewhere')));
  }, []);
  useEffect(() => void start(false), [start]);
  const auth = useSubscription(authStateQuery);
  const isKnown = state !== 'starting' && (state !== 'ready' || !auth.loading);
  useEffect(() => {
    if (isKnown) host().splash.hide();
  }, [isKnown]);
  const text = (key: string) => translate(I18NTable.LoadingScreen, key);
  return (
    <View style={[styles.fill, { backgroundColor: bgPrimaryColor }]}>
      {state === 'elsewhere' ? (
        <Notice text={text('openElsewhere')} action={text('useHere')} onPress={() => void start(true)} />
      ) : null}
      {state === 'failed' ? (
        <Notice text={text('startFailed')} action={text('tryAgain')} onPress={() => void start(false)} />
      ) : null}
      {state === 'ready' && !auth.loading ? auth.data === 'Authorized' ? <Signed /> : <SignIn /> : null}
    </View>
  );
}

export function App() {
  return (
    <ThemeProvider>
      <SafeAreaProvider>
        <FontScaleProvider>
          <TraitCollectionProvider>
            <ToastProvider>
              <OrbletProvider>
                <TooltipProvider>
                  <ModalPresenterProvider>
                    <ToastPresenter enabled isOverModal={false}>
                      <Screens />
                    </ToastPresenter>
                    <TooltipContainer />
                    <ModalContainer />
                    <OrbletContainer />
                    <AlertContainer />
                  </ModalPresenterProvider>
                </TooltipProvider>
              </OrbletProvider>
            </ToastProvider>
          </TraitCollectionProvider>
        </FontScaleProvider>
      </SafeAreaProvider>
    </ThemeProvider>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  covered: { position: 'absolute', inset: 0, opacity: 0, pointerEvents: 'none' },
  notice: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 32, gap: 24 },
  noticeText: { fontSize: 18, textAlign: 'center' },
});
