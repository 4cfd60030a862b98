import { installPageDrop } from './page-drop.ts';

installPageDrop();
