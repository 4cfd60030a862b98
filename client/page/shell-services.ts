/** What the main page's own frame does for the subsystems on it. */
export interface ShellServices {
  /** Shows a view of the page. The bank and the settings open in windows of their own where they can. */
  showView(name: string): void;
}

declare module './services.ts' {
  interface Services {
    shell: ShellServices;
  }
}
