// The full-screen button for pages that are not built with the client.
import { startFullscreenToggle } from './full-screen-toggle.ts';

startFullscreenToggle();
