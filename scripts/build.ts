import { buildApp } from './build-app';

await buildApp();
