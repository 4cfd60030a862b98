// The script with a fixed address, for pages that are not built with the client.
import style from './desk.css?inline';
import { installWindows } from './install.ts';

const nonce = (document.currentScript as HTMLScriptElement | null)?.nonce ?? '';
installWindows({ style, nonce });
