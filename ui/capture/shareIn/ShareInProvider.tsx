import { type ReactNode, useContext, useEffect, useMemo, useRef, useState } from 'react';
import { createLogger } from '../../../core/logger';
import type { SharedThing } from '../../../host/types';
import { PasscodeContext } from '../../account/lock/PasscodeContext';
import { useOwner } from '../../app/shell/LoggedInContext';
import { PendingClipsContext } from '../../app/shell/later';
import { isFirstScreenShown } from '../../base/firstScreen';
import { lateComponent } from '../../base/lateComponent';
import { useAppDidBecomeActive, useIsInternetReachable } from '../../data';
import { host, useLatest } from '../../kit';
import { isOpenedByShared } from './opened';
import type { PendingClip } from './takeIn';

const logger = createLogger('share-in');

/** Few starts have something to show or to clip. */
const ShareDialog = lateComponent('ShareDialog', () =>
  import('./ShareDialog').then((file) => file.ShareDialog),
);
const ClipImport = lateComponent('ClipImport', () => import('./ClipImport').then((file) => file.ClipImport));
const takeIn = () => import('./takeIn');

/** Clips shared pages into notes, one after the other, as soon as there is a network. */
function usePendingClips() {
  const [pendingClips, setClips] = useState<readonly PendingClip[]>([]);
  /** Pages that couldn't be imported wait until the app or the network comes back. */
  const [passed, setPassed] = useState<readonly string[]>([]);
  const [isPendingClipsBannerDismissed, setPendingClipsBannerDismissed] = useState(false);
  const isOnline = useIsInternetReachable() !== false;
  const isReady = isFirstScreenShown.use();
  const look = useLatest(async () => {
    try {
      setClips(await (await takeIn()).pendingClips());
      setPassed([]);
    } catch (error) {
      logger.error('Shared pages wait for the next start', error);
    }
  });
  useEffect(() => {
    if (isReady && isOnline) void look.current();
  }, [isReady, isOnline, look]);
  useAppDidBecomeActive(() => {
    setPendingClipsBannerDismissed(false);
    void look.current();
  });
  const banner = useMemo(
    () => ({
      pendingClips: pendingClips.map(({ addition: { note } }) =>
        typeof note === 'object' && note.label ? { label: note.label } : {},
      ),
      isPendingClipsBannerDismissed,
      setPendingClipsBannerDismissed,
    }),
    [pendingClips, isPendingClipsBannerDismissed],
  );
  /**
   * If a site takes long to answer, this looks like a lost network. A clip that has begun continues all the same, or it
   * would never end.
   */
  const begun = useRef<string>(undefined);
  const next = pendingClips.find(({ id }) => !passed.includes(id) && (isOnline || id === begun.current));
  useEffect(() => {
    begun.current = next?.id;
  });
  const importer = next && (
    <ClipImport
      key={next.id}
      pending={next}
      onDone={(isImported) => {
        if (isImported) setClips((clips) => clips.filter(({ id }) => id !== next.id));
        else setPassed((ids) => [...ids, next.id]);
      }}
    />
  );
  return { banner, importer, look };
}

/** Asks where to put things that other apps have shared, one after the other. While the app is locked, they are hidden. */
export function ShareInProvider({ children }: { children: ReactNode }) {
  const [things, setThings] = useState<readonly SharedThing[]>([]);
  const { isAuthorized } = useContext(PasscodeContext);
  const owner = useOwner();
  const clips = usePendingClips();
  const look = useLatest(async () => {
    try {
      await isOpenedByShared();
      if (!(await host().sharedIn.list()).length) return;
      const waiting = await (await takeIn()).waitingThings(owner);
      // What is on the screen stays there.
      setThings((shown) => [...shown.slice(0, 1), ...waiting.filter(({ id }) => id !== shown[0]?.id)]);
    } catch (error) {
      logger.error('What was shared waits for the next start', error);
    }
  });
  useEffect(() => void look.current(), [look]);
  useAppDidBecomeActive(() => void look.current());
  const [thing] = things;
  return (
    <PendingClipsContext.Provider value={clips.banner}>
      {children}
      {clips.importer}
      {thing && isAuthorized && (
        <ShareDialog
          key={thing.id}
          thing={thing}
          onDone={() => {
            setThings((shown) => shown.slice(1));
            void clips.look.current();
          }}
        />
      )}
    </PendingClipsContext.Provider>
  );
}
