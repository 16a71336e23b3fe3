import type { Connection } from '../server/connection';

class Connected {
  constructor(protected readonly connection: Connection) {}
}

/** Everything that can be done to the desktop from outside, typed by the facilities themselves. */
export class DesktopControls extends Connected {
  /** Controls of windows, app and network. */
  readonly controls = this.connection.plain();
  readonly appearance = this.connection.group('appearance');
  readonly clipboard = this.connection.group('clipboard');
  readonly dialogs = this.connection.group('dialogs');
  readonly dock = this.connection.group('dock');
  readonly foreground = this.connection.group('foreground');
  readonly menus = this.connection.group('menus');
  readonly notifications = this.connection.group('notifications');
  readonly power = this.connection.group('power');
  readonly preferences = this.connection.group('preferences');
  readonly screen = this.connection.group('screen');
  readonly shell = this.connection.group('shell');
  readonly shortcuts = this.connection.group('shortcuts');
  readonly storage = this.connection.group('storage');
  readonly tray = this.connection.group('tray');
}
