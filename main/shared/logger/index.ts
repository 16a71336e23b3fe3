export { loggableUrl } from '@common/logging/loggable-url';
export * from './app-log';
export { copyText } from './copy-text';
export { migrateLegacyLogLevels } from './levels';
export type { Logger } from './logger';
