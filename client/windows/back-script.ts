// The ways back for pages that are not built with the client.
import { installBackNavigation } from './back-navigation.ts';

installBackNavigation();
