import { createAppState } from './app-state';

globalThis.app = createAppState(app);
