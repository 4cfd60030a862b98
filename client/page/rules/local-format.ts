// Times by the device's own clock. A page can stay open through a flight, and the browser's formats keep the time zone in which they were made.

/** Another one whenever the device is in another time zone: its offsets in winter and in summer. */
export const zone = (): string => [0, 6].map((month) => new Date(2026, month).getTimezoneOffset()).join();

/** Changes with the day and the time zone. What shows times is drawn again then. */
export const dayHere = (): string => `${new Date().toDateString()} ${zone()}`;

/** Made once, since a new format takes longer than the row that it is for, and anew in another time zone. */
export function localFormat(language: string | undefined, options: Intl.DateTimeFormatOptions): Pick<Intl.DateTimeFormat, 'format'> {
  let made: { zone: string; format: Intl.DateTimeFormat } | undefined;
  return {
    format(date) {
      const now = zone();
      if (made?.zone !== now) made = { zone: now, format: new Intl.DateTimeFormat(language, options) };
      return made.format.format(date);
    },
  };
}
