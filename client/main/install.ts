import { services } from '#page/services.ts';
import { showView } from './shell/views.ts';

services.shell = { showView };
