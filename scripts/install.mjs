// Before types are checked and the page is built: someone may have added a package since.
import { installPackages } from './set-up.mjs';

installPackages();
