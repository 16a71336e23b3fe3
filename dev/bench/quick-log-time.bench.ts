import { measureReadyForTyping } from './ready-for-typing';

export default () =>
  measureReadyForTyping({
    title: 'Quick log time',
    page: 'quick-log-time-window',
    size: { width: 780, height: 700 },
  });
