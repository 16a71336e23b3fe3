/** Where there is none, the Timer window does what is the tabbed window's task for the whole app. */
export const hasTabbedWindow = (): boolean => window.__APP_FLAGS__?.capabilities?.tabs !== false;
