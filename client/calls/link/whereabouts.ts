/** Where this device is, for the record of a call, if its person lets it say so. */
export const whereabouts = (): Promise<object> =>
  new Promise((resolve) => {
    const refused = (): void => resolve({ locationAuthorized: false });
    if (!navigator.geolocation) refused();
    else
      navigator.geolocation.getCurrentPosition(
        ({ coords: { latitude, longitude, accuracy } }) => resolve({ latitude, longitude, accuracy }),
        refused,
        { timeout: 8000, maximumAge: 300_000, enableHighAccuracy: false },
      );
  });
