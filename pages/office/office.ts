import '#calls/load-tones.ts';
import { followSignOut } from '#identity/session-news.ts';
import { installColumnChats } from '#office/column-chats.ts';
import { installColumnPlace } from '#office/column-place.ts';
import { installDeskPhoto } from '#office/desk-photo.ts';
import { installDroppedFiles } from '#office/dropped-files.ts';
import { installGlassRow } from '#office/glass-row.ts';
import { installGreeting } from '#office/greeting.ts';
import { installInFront } from '#office/in-front.ts';
import { installMeeting } from '#office/meeting.ts';
import { installWindowRequests } from '#office/window-requests.ts';
import { showTitleBar } from '#windows/apps/title-strip.ts';
import { installWindows } from '#windows/install.ts';

installWindows();
showTitleBar();
followSignOut();
installGreeting();
installGlassRow();
installWindowRequests();
installMeeting();
installColumnChats();
installColumnPlace();
installDeskPhoto();
installDroppedFiles();
installInFront();
// Once the desk stands.
void import('#messenger/office-calls/ring-on-page.ts').then(({ ringOnPage }) => ringOnPage());
