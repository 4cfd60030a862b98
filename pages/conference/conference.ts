import '#page/client-errors.ts';
import { startCallPage } from '#calls/page/start.ts';

startCallPage();
