import { createEarlyAppState } from './app-state';

globalThis.app = createEarlyAppState() as typeof app;
