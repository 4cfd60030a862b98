// The ways back for pages that are not built with the client.
import { installBackNavigation } from './back-navigation.ts';
import { ipadHome } from './ipad-home.ts';

installBackNavigation();
ipadHome();
