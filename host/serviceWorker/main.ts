/**
 * The service worker: starts the app without a network, takes what other apps share, and finds the window for what was
 * tapped.
 */
import { answerFile, answerPage, dropOldBuilds, isOwnFile, keepBuild, keepForLater } from './appFiles';
import { takeShared } from './sharedIn';
import { openNotification, wakeOwner } from './windows';

declare const self: ServiceWorkerGlobalScope;

self.addEventListener('install', (event) => event.waitUntil(keepBuild().then(() => self.skipWaiting())));
self.addEventListener('activate', (event) =>
  event.waitUntil(dropOldBuilds().then(() => self.clients.claim())),
);

self.addEventListener('message', (event) => {
  const { soonUsed, isOwnerAsleep }: { soonUsed?: string; isOwnerAsleep?: boolean } = event.data;
  // It is asked for again with the next such file.
  if (soonUsed) event.waitUntil(keepForLater(soonUsed).catch(() => {}));
  if (isOwnerAsleep) event.waitUntil(wakeOwner(self.clients, (event.source as Client).id));
});

self.addEventListener('notificationclick', (event) => {
  event.notification.close();
  event.waitUntil(openNotification(self.clients, event.notification.data));
});

self.addEventListener('fetch', (event) => {
  const { method, mode, url } = event.request;
  const { origin, pathname } = new URL(url);
  if (method === 'POST' && pathname === '/share') event.respondWith(takeShared(event.request));
  if (method !== 'GET' || origin !== self.location.origin || pathname.startsWith('/service')) return;
  if (mode === 'navigate') event.respondWith(answerPage(event, pathname));
  else if (isOwnFile(pathname)) event.respondWith(answerFile(event, pathname));
});
