// Shows what the platform pushes to this device, and brings the person to the page it is about.

self.addEventListener('push', (event) => {
  const { title = 'ZUNT', body = '', url = '/', tag } = event.data?.json() ?? {};
  event.waitUntil(self.registration.showNotification(title, { body, tag, icon: '/favicon.ico', data: { url } }));
});

self.addEventListener('notificationclick', (event) => {
  event.notification.close();
  const address = new URL(event.notification.data?.url ?? '/', self.location.origin);
  if (address.origin !== self.location.origin) return;
  event.waitUntil(
    self.clients.matchAll({ type: 'window' }).then((pages) => {
      const open = pages.find((page) => page.url === address.href);
      return open ? open.focus() : self.clients.openWindow(address.href);
    }),
  );
});
