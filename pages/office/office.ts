import { installColumnPlace } from '../../client/office/column-place.ts';
import { installDeskPhoto } from '../../client/office/desk-photo.ts';
import { installDroppedFiles } from '../../client/office/dropped-files.ts';
import { installGlassRow } from '../../client/office/glass-row.ts';
import { installGreeting } from '../../client/office/greeting.ts';
import { installInFront } from '../../client/office/in-front.ts';
import { installMeeting } from '../../client/office/meeting.ts';
import { installWindowRequests } from '../../client/office/window-requests.ts';
import { installWindows } from '../../client/windows/install.ts';

installWindows();
installGreeting();
installGlassRow();
installWindowRequests();
installMeeting();
installColumnPlace();
installDeskPhoto();
installDroppedFiles();
installInFront();
