// The script with a fixed address, for pages that are not built with the client.
import { installWindows } from '../install.ts';
import style from './public-app-window.css?inline';

const nonce = (document.currentScript as HTMLScriptElement | null)?.nonce ?? '';
installWindows({ style, nonce });
