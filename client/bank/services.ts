declare module '#page/window-channel.ts' {
  interface WindowNews {
    /** Something was booked, opened or changed at the bank. */
    'bank-changed': Record<never, never>;
  }
}

export {};
